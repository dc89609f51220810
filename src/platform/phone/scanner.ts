/** Comes with the first scan: it is as large as half of the first screen. */
export const scanner = {
  async scan() {
    const { CapacitorBarcodeScanner, CapacitorBarcodeScannerTypeHint } = await import('@capacitor/barcode-scanner')
    try {
      const { ScanResult } = await CapacitorBarcodeScanner.scanBarcode({ hint: CapacitorBarcodeScannerTypeHint.QR_CODE, scanInstructions: '将二维码放入框内' })
      return { text: ScanResult }
    } catch (error) {
      if (/cancel/i.test(String((error as Error)?.message))) return {}
      throw error
    }
  },
}
