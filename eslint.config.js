/*
 * Turns the app's architecture into lint rules, on top of the presets for TypeScript and Vue. The
 * order of the folders in `layers` yields the import zones, and a list of browser globals yields
 * the ban on using them outside platform/. The exported configuration applies these to parts of
 * the source tree by file pattern, next to rules for templates, promises, tests and navigation
 * after a wait. A new layer therefore only needs its place in `layers`, as its zone and its
 * message are derived from there.
 */
import { readdirSync } from 'node:fs'
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript'
import prettier from 'eslint-config-prettier/flat'
import importX from 'eslint-plugin-import-x'
import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'
import lateNavigation from './scripts/lateNavigation.js'

/** The folders of src. Each may import from those before it. */
const layers = ['platform', 'ui', 'session', 'screen', 'api', 'domain', 'realtime', 'shell', 'features']
/**
 * Read from the disk whenever the configuration loads, so a new feature folder gets its zone
 * without a change here. The last layer is left out of the first group of zones, since nothing
 * comes after it; its folders are kept apart from one another instead. For `ui`, at index 1, the
 * forbidden paths are `session` to `features` and the three root files, and the message names
 * `platform`.
 */
const features = readdirSync(new URL('src/features', import.meta.url))

/** `target` may not import from `from`. */
const zones = [
  ...layers.slice(0, -1).map((layer, index) => ({
    target: `./src/${layer}`,
    from: [...layers.slice(index + 1), 'routes.ts', 'App.vue', 'main.ts'].map(path => `./src/${path}`),
    message: `${layer}/ may only import from: ${layers.slice(0, index).join(', ') || 'nothing'}.`,
  })),
  ...features.map(feature => ({
    target: `./src/features/${feature}`,
    from: [...features.filter(other => other !== feature).map(other => `./src/features/${other}`), './src/routes.ts'],
    message: 'Features meet by address and event. What two of them need belongs in domain/.',
  })),
  { target: './src', from: './server', message: 'The app knows the server only by its replies.' },
]

/**
 * Entries for `no-restricted-globals`, which reports only references to the global itself: a local
 * variable or an import called `history` or `location` is still allowed.
 */
const browserOnly = [
  'window',
  'document',
  'navigator',
  'location',
  'history',
  'localStorage',
  'sessionStorage',
  'fetch',
  'XMLHttpRequest',
  'WebSocket',
  'alert',
  'confirm',
  'prompt',
].map(name => ({
  name,
  message: 'Only platform/ touches the browser; give it a function there.',
}))

/**
 * Order matters, because a later entry wins for the files it matches. `prettier` follows the
 * presets to switch off their formatting rules, and `vue/html-self-closing` is switched on again
 * after it. Options of the same rule are replaced, not merged: `no-restricted-syntax` is set once
 * for tests and once for src, and the second leaves out test files, which would otherwise lose the
 * check of `expect`.
 */
export default ts.config(
  { ignores: ['dist', 'dist-phone', 'android', 'ios', 'node_modules', '.cache', 'test-results'] },
  ...ts.configs.recommended,
  ...vue.configs['flat/recommended'],
  prettier,
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: ts.parser } },
  },
  {
    plugins: { 'import-x': importX },
    settings: { 'import-x/resolver-next': [createTypeScriptImportResolver()] },
    rules: {
      'import-x/no-restricted-paths': ['error', { zones }],
      'no-undef': 'off',
      'no-nested-ternary': 'error',
      complexity: ['error', 20],
      'no-console': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      '@typescript-eslint/consistent-type-imports': ['error', { disallowTypeAnnotations: false }],
      'vue/multi-word-component-names': 'off',
      'vue/html-self-closing': ['error', { html: { void: 'always', normal: 'always', component: 'always' } }],
      'vue/require-default-prop': 'off',
      'vue/no-v-html': 'error',
      'vue/no-ref-as-operand': 'off', // vue-tsc checks this, ten times faster
      'vue/no-restricted-syntax': [
        'error',
        {
          selector: 'VOnExpression[body.length>1]',
          message: 'Call a function: Prettier removes the semicolon between two statements, and Vue needs it.',
        },
        {
          selector: 'VElement[name=button] > VStartTag > VAttribute[key.name=class][value.value=/two-lines/]',
          message: 'On an iPhone a button shows all of its lines: clamp a <span> in it.',
        },
        {
          selector: 'VElement ConditionalExpression > ConditionalExpression',
          message: 'Give the inner condition a name in the script, or an element of its own.',
        },
      ],
    },
  },
  {
    // Every promise needs `void`, `await` or a failure handler.
    files: ['src/**/*.{ts,vue}', 'server/**/*.ts'],
    languageOptions: { parserOptions: { project: './tsconfig.json', extraFileExtensions: ['.vue'] } },
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  {
    files: ['**/*.test.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: 'CallExpression[callee.name=expect] > ArrayExpression.arguments[elements.length>1]',
          message: 'Name what is compared, expect({ shown, sent }), so that a failure says what was wrong.',
        },
      ],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['src/api/**', 'src/session/loginState.ts', 'src/**/*.test.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: 'ImportSpecifier[imported.name=/^(HttpClient|readAs)$/]',
          // By `scripts/replyCoercers.ts`, which also stops the build.
          message: 'Replies are only converted in src/api. Move the call there.',
        },
      ],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['src/platform/**', 'src/**/*.test.ts'],
    rules: { 'no-restricted-globals': ['error', ...browserOnly] },
  },
  {
    // `shell/` and `session/` open what the user has chosen elsewhere, such as a notification, and what a login
    // requires.
    files: ['src/{screen,domain,realtime,features}/**/*.{ts,vue}'],
    ignores: ['src/**/*.test.ts'],
    plugins: { local: { rules: { 'late-navigation': lateNavigation } } },
    rules: { 'local/late-navigation': 'error' },
  },
)
