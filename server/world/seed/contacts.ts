import { newContact } from '../contacts'

const tags = (...names: string[]) => names.map((tag_name, place) => ({ tag_id: 500 + place, tag_name, color: '#ff6b3a' }))

/** 何以川's notes. */
export const seedContacts = () => [
  newContact(7, 8, { tags: tags('老客户', '内存'), reliability_score: 5, reliability_remark: '合作三年，从不拖货' }),
  newContact(7, 9, { reliability_score: 5 }),
  newContact(7, 18, { remark_name: '江总（卡时）', reliability_score: 4 }),
]
