import { mkdirSync, readFileSync, readdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { findBrowser, installPackages } from './tools.js'

/**
 * Creates icons and splash screens of the phone builds, and the preview picture of shared links. Run it after changing
 * `public/icon.svg`.
 */
installPackages()
const { chromium } = await import('@playwright/test')
const icon = readFileSync('public/icon.svg', 'utf8')
const withoutCorners = icon.replace(/ rx="\d+"/, '')
const mark = icon.replace(/<rect[^>]*>/, '')

const browser = await chromium.launch({ executablePath: findBrowser() })
const page = await browser.newPage()

/** Writes a PNG file with a centred SVG drawing. `scale`: size of the drawing relative to the shorter side. */
async function draw(file, width, height, drawing, { scale = 1, background = 'transparent', round = false } = {}) {
  await page.setViewportSize({ width, height })
  const size = Math.round(Math.min(width, height) * scale)
  await page.setContent(`<style>body { display: grid; place-items: center; height: 100vh; margin: 0; background: ${background} }
    svg { width: ${size}px; height: ${size}px; border-radius: ${round ? '50%' : 0} }</style>${drawing}`)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, await page.screenshot({ omitBackground: background === 'transparent' }))
}

/** Width and height of an existing PNG file, which the new one keeps. */
const readSize = file => [16, 20].map(offset => readFileSync(file).readUInt32BE(offset))

const android = 'android/app/src/main/res'
for (const folder of readdirSync(android)) {
  for (const name of readdirSync(`${android}/${folder}`).filter(name => name.endsWith('.png'))) {
    const file = `${android}/${folder}/${name}`
    const [width, height] = readSize(file)
    if (name === 'splash.png') await draw(file, width, height, icon, { scale: 0.24, background: '#fff' })
    else if (name.includes('foreground')) await draw(file, width, height, mark, { scale: 0.9 })
    else
      await draw(file, width, height, name.includes('round') ? withoutCorners : icon, { round: name.includes('round') })
  }
}

const ios = 'ios/App/App/Assets.xcassets'
await draw(`${ios}/AppIcon.appiconset/AppIcon-512@2x.png`, 1024, 1024, withoutCorners, { background: '#FF761A' })
for (const name of readdirSync(`${ios}/Splash.imageset`).filter(name => name.endsWith('.png'))) {
  await draw(`${ios}/Splash.imageset/${name}`, 2732, 2732, icon, { scale: 0.1, background: '#fff' })
}

await draw('public/preview.png', 1200, 630, icon, { scale: 0.5, background: '#fff' })
await browser.close()
