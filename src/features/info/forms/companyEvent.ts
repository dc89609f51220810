/** Texts about the company's event. */
export const companyEvent = {
  title: import.meta.env.VITE_EVENT_TITLE,
  theme: `“${import.meta.env.VITE_EVENT_THEME}”`,
  time: import.meta.env.VITE_EVENT_TIME,
  place: import.meta.env.VITE_EVENT_PLACE,
}
