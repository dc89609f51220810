import { presetTags } from './people'

const color = '#ff6b3a'

const tag = (tag_name: string) => ({ tag_id: presetTags.indexOf(tag_name) + 1, tag_name, color, level: 1, is_leaf: true })

/** A heading with tags. It can't be chosen itself. */
const branch = (tag_id: number, tag_name: string, ...names: string[]) => ({
  tag_id,
  tag_name,
  color,
  level: 1,
  is_leaf: false,
  children: names.map(name => ({ ...tag(name), parent_id: tag_id, level: 2 })),
})

/**
 * Tags that users can choose for their own profile. `scene` is 3 for tags that the app offers, and 1 for those that
 * users created.
 */
export const tagCategories = [
  {
    category_id: 1,
    category_name: '经营品类',
    scene: 3,
    first_tags: [branch(101, '整机', 'GPU整机', '机房托管'), branch(102, '配件', '显卡', '内存', '硬盘', '网卡', '处理器'), tag('维修')],
  },
  { category_id: 2, category_name: '合作方式', scene: 3, first_tags: ['长期采购', '现货供应', '可开专票', '企业实名'].map(tag) },
  { category_id: 3, category_name: '所在城市', scene: 3, first_tags: ['上海', '杭州', '深圳', '北京'].map(tag) },
]
