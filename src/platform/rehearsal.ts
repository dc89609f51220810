/**
 * Where the local server serves the app, there are no providers for logins and payments: the person at the keyboard says
 * how it ends. Only that server marks its page so, and no build does.
 */
export const isRehearsal = globalThis.document?.querySelector('meta[name="orvane-rehearsal"]') != null
