/** Beside the local server there are no providers for logins and payments: the person at the keyboard says how it ends. */
export const isRehearsal = !import.meta.env?.VITE_API_HOST
