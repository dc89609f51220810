/** Tells the app that this server has no real providers, so that it simulates WeChat, Alipay and Apple. */
export const markAsLocal = (page: string) => page.replace('<head>', '<head>\n  <meta name="orvane-rehearsal">')
