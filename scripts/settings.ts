import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { parseEnv } from 'node:util'
import type { Plugin } from 'vite'

type Settings = Record<string, string | undefined>

const root = fileURLToPath(new URL('..', import.meta.url))
const read = (file: string) => readFileSync(root + file, 'utf8')

/** A host with an optional port, without `https://` or a path. */
const BARE_HOST = /^[\w-]+(\.[\w-]+)*(:\d+)?$/

/** Hosts of test servers end in .test. */
const isProductionHost = (host = '') => host !== '' && !/\.test(:\d+)?$/.test(host)

/**
 * Returns a message for each mistake that would otherwise only be noticed on users' phones. `samples` are the settings
 * in `.env`.
 */
export function findWrongSettings(settings: Settings, samples: Settings) {
  const hosts = Object.entries(settings).filter(([name]) => /_HOSTS?$/.test(name))
  const isHostOrList = (name: string, value: string) =>
    (name.endsWith('S') ? value.split(',') : [value]).every(host => BARE_HOST.test(host.trim()))
  const invalid = hosts.filter(([name, value]) => value && !isHostOrList(name, value))
  const isMissing = (name: string) =>
    settings[name] === samples[name] || (!settings[name] && !name.startsWith('VITE_ABOUT_'))
  // Only builds for a test server may use samples.
  const missing = isProductionHost(settings.VITE_API_HOST) ? Object.keys(samples).filter(isMissing) : []
  return [
    ...invalid.map(
      ([name, value]) =>
        `${name} is "${value}", and has to be a host alone, such as ${name.endsWith('S') ? 'img.example.com,cdn.example.com' : 'api.example.com'}.`,
    ),
    ...(missing.length
      ? [
          `Still samples, or empty: ${missing.join(', ')}. Put yours into .env.production.local; src/env.d.ts says what each one is.`,
        ]
      : []),
  ]
}

const escapeHtml = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')

/** Checks the settings, and fills them into the legal documents, which are static files that Vite doesn't process. */
export function settings(): Plugin {
  const folder = 'static/compliance/'
  const documents = readdirSync(`${root}public/${folder}`)
    .filter(file => file.endsWith('.html'))
    .map(file => folder + file)
  let env: Settings = {}
  let samples: Settings = {}
  const fill = (document: string) =>
    read(`public/${document}`).replaceAll(/%(VITE_\w+)%/g, (_, name: string) => escapeHtml(env[name] ?? ''))

  return {
    name: 'settings',
    configResolved({ env: resolvedEnv, command, logger }) {
      env = resolvedEnv
      if (command === 'build') samples = parseEnv(read('.env')) // development may use samples
      const declarations = read('src/env.d.ts')
      const unknown = Object.keys(env).filter(
        name => name.startsWith('VITE_') && !RegExp(`\\b${name}\\??:`).test(declarations),
      )
      if (unknown.length) logger.warn(`Not among the settings in src/env.d.ts: ${unknown.join(', ')}`)
      if (command === 'build' && !env.VITE_API_HOST)
        logger.warn('This build is for the local server: VITE_API_HOST names no other.')
      const mistakes = findWrongSettings(env, samples)
      if (mistakes.length) throw Object.assign(new Error(mistakes.join('\n')), { stack: '' })
    },
    configureServer({ middlewares }) {
      middlewares.use((request, response, next) => {
        const document = documents.find(path => request.url?.split('?')[0] === `/${path}`)
        if (document) response.setHeader('Content-Type', 'text/html; charset=utf-8').end(fill(document))
        else next()
      })
    },
    generateBundle() {
      for (const document of documents) this.emitFile({ type: 'asset', fileName: document, source: fill(document) })
    },
  }
}
