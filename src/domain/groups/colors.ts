/**
 * Colours for pictures that leave the app, such as posters. Unlike the tokens in `ui/tokens.css`, they don't depend on
 * the theme.
 */
export const colors = {
  ink: '#15171A',
  ink2: '#4C5159',
  ink3: '#676C74',
  page: '#F5F6F7',
  card: '#FFFFFF',
  /** Behind the avatars of a group. */
  ground: '#E8EDF2',
  accent: '#FF761A',
  accentInk: '#C04000',
  accentSoft: '#FFF1E7',
}
