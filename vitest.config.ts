import { mergeConfig } from 'vite'
import viteConfig from './vite.config.ts'

// Neither the server's time zone nor that of most phones, so that tests notice when the wrong one is used.
process.env.TZ = 'America/New_York'
// Unit tests compare replies as the local server writes them. Only the journeys run against a server that mixes their
// forms.
delete process.env.LOOSE_REPLIES
delete process.env.BAD_LINE

export default mergeConfig(viteConfig, {
  test: {
    include: ['{src,server}/**/*.test.ts'],
    testTimeout: 30_000, // the machine may be busy with other things
    unstubGlobals: true,
    restoreMocks: true,
    // Pinia warns about a missing window, because it takes the tests for server-side rendering.
    onConsoleLog: (log: string) => !log.includes('PINIA_R1004'),
  },
})
