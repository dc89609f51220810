/** Takes the theme's variables out of the server's style text; whatever else stands there is left alone. */
export function setThemeStyle(style: string) {
  const { style: root } = document.documentElement
  for (const [, name, value] of style.matchAll(/(--view-[\w-]+)\s*:\s*([^;{}]+)/g)) root.setProperty(name!, value!.trim())
}
