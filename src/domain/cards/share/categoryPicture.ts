/** Pictures with the words that a category contains. The first match wins: GPU服务器 is a GPU. */
const categoryPictures: [string, string[]][] = [
  ['psu', ['服务器电源', '电源', 'psu']],
  ['server-gpu', ['算力租赁', '服务器租赁', 'gpu租赁']],
  ['ssd', ['固态硬盘', 'ssd']],
  ['disk-hard', ['机械硬盘', 'hdd']],
  ['gpu', ['gpu', '显卡']],
  ['cpu', ['cpu', '处理器']],
  ['nic', ['网络适配器', '网络适配卡', '网卡']],
  ['cooler-liquid', ['散热', '液冷']],
  ['tools', ['其他配件', '其它配件']],
  ['cable-dac', ['高速线缆', '高速线材', '线缆']],
  ['workstation', ['二手设备', '二手硬件']],
  ['nvlink', ['dpu']],
  ['ram', ['内存', 'ddr']],
  ['server', ['服务器', '整机']],
]

export function findCategoryPicture(category: string) {
  const text = category.toLowerCase().replaceAll(/[\s/\\|·、，,._()（）-]/g, '')
  const [name] = categoryPictures.find(([, words]) => words.some(word => text.includes(word))) ?? []
  return name ? `/art/goods-${name}.svg` : undefined
}
