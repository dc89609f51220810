import IconTeam from '~icons/ph/users-three'
import IconFast from '~icons/ph/lightning'
import IconWarranty from '~icons/ph/shield-check'

/** `picture` is for the list of faults, `slide` for the carousel. */
export const faults = [
  { text: 'SXM 卡槽损坏', picture: '/art/goods-sxm.svg', slide: '/art/photo-teardown.svg' },
  { text: 'GPU不识别', picture: '/art/goods-gpu-passive.svg', slide: '/art/photo-testbench.svg' },
  { text: 'GPU模组底板', picture: '/art/goods-server-gpu.svg', slide: '/art/photo-racks.svg' },
  { text: 'NVLINK Switch', picture: '/art/goods-nvlink.svg', slide: '/art/photo-liquid.svg' },
  { text: '模组/GPU PCB', picture: '/art/goods-riser.svg', slide: '/art/photo-repair.svg' },
  { text: '供电烧毁&故障', picture: '/art/goods-psu.svg', slide: '/art/photo-room.svg' },
]

/** The URLs of the company's photographs, separated by blanks, in the order of `cases`. */
const casePictures = import.meta.env.VITE_ABOUT_CASES.split(/\s+/).filter(Boolean)

/** Repaired devices. Those without a photograph in `VITE_ABOUT_CASES` are left out. */
export const cases = ['GPU不识别且上电亮红灯', 'NV Switch 不识别', 'GPU 12V电压短路', 'GPU ECC 故障'].flatMap(
  (text, index) => (casePictures[index] ? [{ text, picture: casePictures[index] }] : []),
)

export const questions = [
  ['维修一般需要多久？', '取决于故障和配件。检测后会说明费用和时间，由您确认后再维修。'],
  ['维修的第一步是什么？', '先联系客服说明型号、故障现象和序列号，再按客服的说明寄修，或预约现场检测。'],
  ['维修后有质保吗？', '质保的范围和期限写在维修报价单上，请在确认报价前查看。'],
  ['零件损坏了怎么办？', '报价单会写明配件的来源与价格，由您决定是否更换。'],
  ['怎样确认显卡已经修好？', '请向客服索取满载测试的记录，查看温度、功耗和显存是否正常。'],
  ['收到设备后要记录什么？', '请核对序列号与外观，上电后保存驱动版本、识别状态和首次烤机的日志，方便日后对照。'],
  ['日常使用有什么建议？', '保持进风温度低于 28℃，避免带电插拔，定期查看 ECC 计数与供电告警。'],
  ['多久清洁和检查一次？', '机房环境建议每半年除尘一次，每年更换导热材料，并检查供电接口与风扇。'],
] as const

export const reasons = [
  { icon: IconTeam, text: '专业团队', note: '专修 GPU 与服务器' },
  { icon: IconFast, text: '快速响应', note: '在线说明故障' },
  { icon: IconWarranty, text: '放心质保', note: '质保写入报价单' },
]

export const process = ['联系客服', '寄修检测', '确认报价', '维修烤机', '寄回质保']
