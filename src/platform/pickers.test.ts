// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { chooseImages } from './pickers'

const tap = () => window.dispatchEvent(new Event('pointerdown'))

/** Opens the browser's file dialog. */
function openDialog() {
  const click = vi.spyOn(HTMLInputElement.prototype, 'click').mockReturnValue()
  const files = chooseImages()
  return { files, input: click.mock.contexts.at(-1) as HTMLInputElement }
}

test("a second tap on the button doesn't lose the files, and a later one means that nothing was chosen", async () => {
  vi.useFakeTimers()
  const photo = new File(['x'], 'photo.jpg')
  const first = openDialog()
  tap()
  Object.defineProperty(first.input, 'files', { value: [photo] })
  first.input.dispatchEvent(new Event('change'))
  expect(await first.files).toEqual([photo])

  const second = openDialog()
  vi.advanceTimersByTime(5000)
  tap()
  expect(await second.files).toEqual([])
})
