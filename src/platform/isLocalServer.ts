/**
 * Whether the app runs on the local server, without real providers for logins and payments. They are simulated then:
 * the user chooses the outcome. Only that server adds this tag to the page, and no build has it.
 */
export const isLocalServer = globalThis.document?.querySelector('meta[name="orvane-rehearsal"]') != null
