import { goBack, topPage, usePage } from '@/platform/pages'

/** Answers how to close this page when its work is done; nothing happens when the person has left it already. */
export function useClosePage() {
  const page = usePage()
  return () => { if (topPage() === page) goBack() }
}
