import { Camera } from '@capacitor/camera'
import type { MediaResult } from '@capacitor/camera'
import { SourceRefusedError } from '../pickers'
import type { FileKind, MediaPickerPlugin, NativeFile, PickerSource } from '../pickers'

/** The plug-in's codes for the kinds of files. */
const mediaTypes: Record<FileKind, number> = { image: 0, video: 1 }

/** By file extension: the second part of the MIME type, where it differs. */
const mimeSubtypes: Record<string, string> = { jpg: 'jpeg', mov: 'quicktime' }

/** The plug-in's codes for a cancelled choice. */
const CANCELLED_CODES = ['OS-PLUG-CAMR-0006', 'OS-PLUG-CAMR-0017', 'OS-PLUG-CAMR-0020']

/** The plug-in's codes for a missing permission. */
const refusedSources: Record<string, PickerSource> = { 'OS-PLUG-CAMR-0003': 'camera', 'OS-PLUG-CAMR-0005': 'album' }

export const mediaPicker: MediaPickerPlugin = {
  async pick({ kind, count, compressed, sources }) {
    const quality = compressed ? 80 : 100
    try {
      const [source] = sources // the app has asked the user for one
      if (source === 'album') {
        const { results } = await Camera.chooseFromGallery({
          mediaType: mediaTypes[kind],
          allowMultipleSelection: count > 1,
          limit: count,
          quality,
          includeMetadata: true,
        })
        return { files: results.flatMap(toFiles) }
      }
      const taken =
        kind === 'video'
          ? await Camera.recordVideo({ includeMetadata: true })
          : await Camera.takePhoto({ quality, correctOrientation: true, includeMetadata: true })
      return { files: toFiles(taken) }
    } catch (error) {
      const code = String((error as { code?: string }).code)
      if (CANCELLED_CODES.includes(code)) return { files: [] }
      throw refusedSources[code] ? new SourceRefusedError(refusedSources[code]) : error
    }
  },
}

/** Returns no file if the page can't load it. */
function toFiles({ webPath, type, metadata }: MediaResult): NativeFile[] {
  if (!webPath) return []
  const isVideo = Number(type) === mediaTypes.video
  const format = metadata?.format.toLowerCase().replace('jpeg', 'jpg') || (isVideo ? 'mp4' : 'jpg')
  return [
    {
      webPath,
      name: `${isVideo ? 'video' : 'photo'}.${format}`,
      type: `${isVideo ? 'video' : 'image'}/${mimeSubtypes[format] ?? format}`,
    },
  ]
}
