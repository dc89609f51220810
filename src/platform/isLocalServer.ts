/**
 * Whether the local server serves the app. There are no providers for logins and payments then, so the user chooses how they end. Only
 * that server adds the tag to the page, and no build has it.
 */
export const isLocalServer = globalThis.document?.querySelector('meta[name="orvane-rehearsal"]') != null
