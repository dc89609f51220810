import { newContact } from '../contacts'
import { presetTags } from './people'

/** Offered tags first, then those created by users. The position determines the id. */
const tagNames = [...presetTags, '老客户', '上海仓', '杭州自提', '机房']
const findTags = (...chosen: string[]) => chosen.map(tag_name => ({ tag_id: tagNames.indexOf(tag_name) + 1, tag_name, color: '#ff6b3a' }))

/** Notes by 何以川, whose id is 7. */
export const seedContacts = () => [
  newContact(7, 8, { tags: findTags('老客户', '内存'), reliability_score: 5, reliability_remark: '合作三年，从不拖货' }),
  newContact(7, 9, { tags: findTags('GPU整机', '可开专票', '上海仓'), reliability_score: 5 }),
  newContact(7, 10, { tags: findTags('内存', '杭州自提'), reliability_score: 3 }),
  newContact(7, 13, { tags: findTags('长期采购'), reliability_score: 3 }),
  newContact(7, 14, { tags: findTags('显卡', '维修'), reliability_score: 3 }),
  newContact(7, 16, { tags: findTags('机房', '长期采购'), reliability_score: 4 }),
  newContact(7, 18, { remark_name: '江总（卡时）', reliability_score: 4 }),
  newContact(7, 1000), // without notes, but still a contact
]
