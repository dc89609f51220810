import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { navigation, registerRoutes, topPage } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import { useTask } from './useTask'

registerRoutes({ '/pages/form/index': { file: '' }, '/pages/users/login/index': { file: '' } }, async () => ({}))

test.each([
  ['opens the login page', '', '/pages/users/login/index'],
  ['does nothing if the user has already signed in again', 'new', '/pages/form/index'],
])('when another request has found the login to be expired, this one %s', async (_, token, address) => {
  setActivePinia(createPinia())
  await navigation.relaunch('/pages/form/index')
  if (token) useAppStore().LOGIN({ token })
  await useTask(() => Promise.reject({ staleAuthSession: true })).run()
  expect(topPage()!.url).toBe(address)
})

test('a task with a key runs for several rows at once, but only once for each, on all pages', async () => {
  const finish: (() => void)[] = []
  const claim = vi.fn(
    (_id: number) =>
      new Promise<void>(resolve => {
        finish.push(resolve)
      }),
  )
  const createTask = () => useTask(claim, '', { key: id => `claim ${id}` })
  const [task, taskOnOtherPage] = [createTask(), createTask()]
  const runs = [task.run(1), task.run(2), task.run(1), taskOnOtherPage.run(2)]
  expect(claim.mock.calls).toEqual([[1], [2]])
  expect([1, 2, 3].map(taskOnOtherPage.isRunning)).toEqual([true, true, false])
  expect({ here: task.running, onOtherPage: taskOnOtherPage.running }).toEqual({ here: true, onOtherPage: false })
  for (const end of finish) end()
  expect(await Promise.all(runs)).toEqual([true, true, false, false])
  expect({ any: task.running, first: task.isRunning(1) }).toEqual({ any: false, first: false })
})

test('a task of a whole page runs once, also on the same page opened again', async () => {
  let finish = () => {}
  const checkIn = vi.fn(
    () =>
      new Promise<void>(resolve => {
        finish = resolve
      }),
  )
  const [task, taskOnReopenedPage] = [
    useTask(checkIn, '', { key: 'check in' }),
    useTask(checkIn, '', { key: 'check in' }),
  ]
  const run = task.run()
  expect(taskOnReopenedPage.running).toBe(true)
  expect(await taskOnReopenedPage.run()).toBe(false)
  finish()
  expect(await run).toBe(true)
  expect({ calls: checkIn.mock.calls.length, running: taskOnReopenedPage.running }).toEqual({
    calls: 1,
    running: false,
  })
})
