import { randomInt } from 'node:crypto'
import type { Puzzle } from '@/api/captcha'
import { drawPuzzle, PIECE, PUZZLE } from './captchaPicture'
import { createRoutes, refuse } from './routes'

export const routes = createRoutes()

/** Maximum distance from the correct position, in the same units as `PUZZLE.width`. */
const TOLERANCE = 5

routes.public.get<Puzzle>('captcha/get', ({ world }) => {
  // The piece starts at the left edge, so the gap is never there.
  const gapX = randomInt(PIECE * 2, PUZZLE.width - PIECE - 10)
  return { token: world.issueTicket('puzzle', gapX), ...PUZZLE, piece_width: PIECE, ...drawPuzzle(gapX) }
})

/** Each puzzle allows one try. `left` in the request is the position of the piece's left edge. */
routes.public.post<{ captchaVerification: string }>('captcha/check', ({ world, body }) => {
  const gapX = world.redeemTicket('puzzle', body.token) ?? refuse('验证已过期，请重试')
  // Written with `!`, so that it also refuses NaN.
  if (!(Math.abs(Number(gapX) - Number(body.left ?? NaN)) <= TOLERANCE)) refuse('没有对齐，请再试一次')
  return { captchaVerification: world.issueTicket('captcha') }
})
