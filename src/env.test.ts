import { expect, test } from 'vitest'
import { findWrongSettings } from '../scripts/settings'

/** Stand for the settings in `.env`. A build for a real host must replace them; only `VITE_ABOUT_…` may be empty. */
const samples = { VITE_COMPANY_NAME: 'Sample', VITE_ABOUT_EVENTS: 'Sample' }
const own = { VITE_COMPANY_NAME: 'Real', VITE_ABOUT_EVENTS: '' }

// Case, settings, and the expected error; without one, the build takes the settings.
test.each([
  ["a real host with the company's own content", { ...own, VITE_API_HOST: 'api.example.com:8443' }, ''],
  ['no host', samples, ''],
  ['a host of the tests', { ...samples, VITE_API_HOST: 'api.orvane.test' }, ''],
  [
    'a real host with samples',
    { ...samples, VITE_COMPANY_NAME: 'Real', VITE_API_HOST: 'api.example.com' },
    /^Still samples, or empty: VITE_ABOUT_EVENTS\./,
  ],
  [
    'a company without a name',
    { ...own, VITE_COMPANY_NAME: '', VITE_API_HOST: 'api.example.com' },
    /^Still samples, or empty: VITE_COMPANY_NAME\./,
  ],
  ['an address', { ...own, VITE_API_HOST: 'https://api.example.com' }, /^VITE_API_HOST is "https:/],
  ['a path', { ...own, VITE_SITE_HOST: 'www.example.com/' }, /^VITE_SITE_HOST is/],
  [
    'one address among hosts',
    { ...own, VITE_PICTURE_HOSTS: 'a.example.com, https://b.example.com' },
    /^VITE_PICTURE_HOSTS is/,
  ],
])('a build takes, or refuses, %s', (_, settings, message) =>
  expect(findWrongSettings(settings, samples).join('\n')).toMatch(message || /^$/),
)
