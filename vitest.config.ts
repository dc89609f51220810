import { mergeConfig } from 'vite'
import viteConfig from './vite.config.ts'

// Neither where the server stands nor where most phones are: what takes one for the other is seen.
process.env.TZ = 'America/New_York'

export default mergeConfig(viteConfig, {
  test: {
    include: ['{src,server}/**/*.test.ts'],
    testTimeout: 30_000, // the machine may be busy with other things
    unstubGlobals: true,
    restoreMocks: true,
    // Pinia takes a run without a window for a server that many people share.
    onConsoleLog: (log: string) => !log.includes('PINIA_R1004'),
  },
})
