/** 2026.06.18-2026.07.18, or only the day on which it ends. */
export const couponDates = (...days: (string | undefined)[]) =>
  days.filter(Boolean).map(day => day!.slice(0, 10).replaceAll('-', '.')).join('-')
