import { SourceRefusedError } from '../pickers'

const CAMERA_REFUSED = 'OS-PLUG-BARC-0007'

/**
 * The package is loaded with the first scan, because it is half as large as the first screen. A bare `import()` is
 * enough: the installed app has the file on the phone.
 */
export const scanner = {
  async scan() {
    const { CapacitorBarcodeScanner, CapacitorBarcodeScannerTypeHint } = await import('@capacitor/barcode-scanner')
    try {
      const { ScanResult } = await CapacitorBarcodeScanner.scanBarcode({
        hint: CapacitorBarcodeScannerTypeHint.QR_CODE,
        scanInstructions: '将二维码放入框内',
      })
      return { text: ScanResult }
    } catch (error) {
      const { code, message } = error as { code?: string; message?: string }
      if (/cancel/i.test(message ?? '')) return {}
      throw code === CAMERA_REFUSED ? new SourceRefusedError('camera') : new Error('扫码失败，请重试')
    }
  },
}
