import type { Id } from '@/api/parameters'
import { toast } from '@/platform/feedback'
import { useClosePage } from '@/screen/useClosePage'
import { useDraft } from '@/screen/useDraft'
import { useLoad } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'

interface Setup<Row, Body> {
  key: keyof Row & string
  list: (merId: Id) => Promise<{ data: Row[] }>
  save: (merId: Id, body: Body, id?: Id) => Promise<unknown>
  isAdding: (merId: Id) => boolean
}

interface Form<Row, Body> {
  query: { mer_id?: string, id?: string }
  fields: object
  /** The fields of what the address names. */
  read: (row: Row) => object
  /** What goes out, or what is wrong in words. */
  write: () => NoInfer<Body> | string
}

/** A form for something of `setups.ts`: a new one, or the one that the address names. */
export function useSetupForm<Row, Body extends object>({ key, list, save: send, isAdding }: Setup<Row, Body>, { query, fields, read, write }: Form<Row, Body>) {
  const { mer_id = '' } = query
  const id = Number(query.id) || undefined
  const { begin, forget } = useDraft(`setup_${key}`, `${mer_id}/${id ?? ''}`, fields, { waits: true })

  const all = useLoad(async () => {
    const { data } = await list(mer_id)
    const own = data.find(row => row[key] === id)
    if (own) Object.assign(fields, read(own))
    begin()
    return { data }
  })

  const closePage = useClosePage()
  const save = useTask(async () => {
    const body = write()
    if (typeof body === 'string') return toast(body)
    await send(mer_id, body, id)
    forget()
    toast('保存成功', 'success')
    closePage()
  }, '保存失败，请重试', () => !id && isAdding(mer_id))

  return { all, id, save }
}
