/** Sets the theme's variables from the server's CSS, and ignores everything else in it. */
export function setThemeStyle(css: string) {
  const { style } = document.documentElement
  for (const [, name, value] of css.matchAll(/(--view-[\w-]+)\s*:\s*([^;{}]+)/g))
    style.setProperty(name!, value!.trim())
}
