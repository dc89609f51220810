/** Reads only the theme's variables from the server's CSS. */
export function setThemeStyle(style: string) {
  const { style: root } = document.documentElement
  for (const [, name, value] of style.matchAll(/(--view-[\w-]+)\s*:\s*([^;{}]+)/g)) root.setProperty(name!, value!.trim())
}
