/** Tells the app that no real providers stand behind it: it takes the part of WeChat, Alipay and Apple itself. */
export const markAsLocal = (page: string) => page.replace('<head>', '<head>\n  <meta name="orvane-rehearsal">')
