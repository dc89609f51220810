import { showModal } from '@/platform/feedback'

/** Asks before something that can't be undone. Resolves to whether the user wants it. */
export const askForConfirmation = async (content: string, confirmText: string) =>
  (await showModal({ title: '提示', content, confirmText, cancelText: '再想想', danger: true })).confirm
