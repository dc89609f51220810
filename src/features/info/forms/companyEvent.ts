/** Texts about the company's event. `.env` always contains its theme and place. */
export const companyEvent = {
  title: import.meta.env.VITE_EVENT_TITLE || '2025 AI算力产业技术应用峰会',
  theme: `“${import.meta.env.VITE_EVENT_THEME}”`,
  time: import.meta.env.VITE_EVENT_TIME || '2025.04.02 8:30-9:10 签到',
  place: import.meta.env.VITE_EVENT_PLACE,
}
