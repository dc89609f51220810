import { mergeConfig } from 'vite'
import viteConfig from './vite.config.ts'

// Times are written as they are in China, and formatted where the phone is.
process.env.TZ = 'Asia/Shanghai'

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
