/**
 * Pictures that operators can replace without a new version of the app. Their URLs end in png, but the content type is
 * SVG.
 */
export const operatorPictures: Record<string, () => string> = {
  // Backgrounds of the login pages, for earlier versions of the app. This one draws them itself.
  '/static/images/logo_bgl.png': () => drawSignInBackground('#FF761A'),
  '/static/images/logo_bgh.png': () => drawSignInBackground('#15171A'),
  // Frame and crown around the avatar of a paying member.
  '/static/images/headwear.png': () =>
    createSvg(
      100,
      100,
      '<circle cx="50" cy="50" r="47" fill="none" stroke="#F4D19B" stroke-width="5"/>' +
        '<path d="M36 1l6 6 8-7 8 7 6-6-3 13H39z" fill="#F4D19B"/>',
    ),
  // Covers the home page, and points to the menu for sharing.
  '/static/images/share-info.png': () =>
    createSvg(
      750,
      1624,
      '<path d="M520 420q120-90 130-270m-46 54l46-62 44 64" fill="none" stroke="#fff" stroke-width="10" stroke-linecap="round" stroke-linejoin="round"/>' +
        '<text x="375" y="500" fill="#fff" font-size="40" text-anchor="middle">点右上角，把 Orvane 分享给朋友</text>',
    ),
  // Behind the current account in the list of the user's accounts.
  '/static/diy/currentAcc_default.png': () =>
    createSvg(690, 160, `<rect width="690" height="160" rx="24" fill="#FFF1E8"/>${drawRing(600, 80, 38, '#FF761A')}`),
}

const createSvg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${content}</svg>`

const drawSignInBackground = (color: string) =>
  createSvg(750, 1624, `<rect width="750" height="1624" fill="#fff"/>${drawRing(565, 310, 92, color)}`)

/**
 * Dots on a grid. They are largest on the circle, and smaller with the distance from it. Distances are in steps of the
 * grid: the circle's radius is 5.
 */
function drawRing(centerX: number, centerY: number, radius: number, color: string) {
  const step = radius / 5
  let dots = ''
  for (let x = -8; x <= 8; x++) {
    for (let y = -8; y <= 8; y++) {
      const distance = Math.hypot(x, y)
      if (distance > 8.3) continue
      const closeness = Math.max(0, 1 - Math.abs(distance - 5) / 2)
      const size = step * (0.08 + closeness * 0.3)
      dots +=
        `<circle cx="${centerX + x * step}" cy="${centerY + y * step}" r="${size.toFixed(2)}"` +
        ` fill="${closeness ? color : '#D9DDE2'}" fill-opacity="${closeness ? 0.3 + closeness * 0.6 : 1}"/>`
    }
  }
  return dots
}
