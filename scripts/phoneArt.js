import { mkdirSync, readFileSync, readdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { findBrowser, installPackages } from './tools.js'

/** Creates icons and splash screens of the phone builds, and the preview picture of shared links. Run it after changing `public/icon.svg`. */
installPackages()
const { chromium } = await import('@playwright/test')
const icon = readFileSync('public/icon.svg', 'utf8')
const withoutCorners = icon.replace(/ rx="\d+"/, '')
const mark = icon.replace(/<rect[^>]*>/, '')

const browser = await chromium.launch({ executablePath: findBrowser() })
const page = await browser.newPage()

/** `share`: size of the drawing relative to the shorter side. */
async function draw(file, width, height, drawing, { share = 1, ground = 'transparent', round = false } = {}) {
  await page.setViewportSize({ width, height })
  const size = Math.round(Math.min(width, height) * share)
  await page.setContent(`<style>body { display: grid; place-items: center; height: 100vh; margin: 0; background: ${ground} }
    svg { width: ${size}px; height: ${size}px; border-radius: ${round ? '50%' : 0} }</style>${drawing}`)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, await page.screenshot({ omitBackground: ground === 'transparent' }))
}

/** Width and height of an existing PNG file, which the new one keeps. */
const measures = file => [16, 20].map(place => readFileSync(file).readUInt32BE(place))

const android = 'android/app/src/main/res'
for (const folder of readdirSync(android)) {
  for (const name of readdirSync(`${android}/${folder}`).filter(name => name.endsWith('.png'))) {
    const file = `${android}/${folder}/${name}`
    const [width, height] = measures(file)
    if (name === 'splash.png') await draw(file, width, height, icon, { share: 0.24, ground: '#fff' })
    else if (name.includes('foreground')) await draw(file, width, height, mark, { share: 0.9 })
    else await draw(file, width, height, name.includes('round') ? withoutCorners : icon, { round: name.includes('round') })
  }
}

const ios = 'ios/App/App/Assets.xcassets'
await draw(`${ios}/AppIcon.appiconset/AppIcon-512@2x.png`, 1024, 1024, withoutCorners, { ground: '#FF761A' })
for (const name of readdirSync(`${ios}/Splash.imageset`).filter(name => name.endsWith('.png'))) {
  await draw(`${ios}/Splash.imageset/${name}`, 2732, 2732, icon, { share: 0.1, ground: '#fff' })
}

await draw('public/preview.png', 1200, 630, icon, { share: 0.5, ground: '#fff' })
await browser.close()
