/** Theme colours for pictures that leave the app. They are the same in every theme. */
export const colors = {
  ink: '#15171A',
  ink2: '#4C5159',
  ink3: '#676C74',
  page: '#F5F6F7',
  card: '#FFFFFF',
  ground: '#E8EDF2',
  accent: '#FF761A',
  accentInk: '#C04000',
  accentSoft: '#FFF1E7',
}
