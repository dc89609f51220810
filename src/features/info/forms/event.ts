/** What the company says about its event. */
export const event = {
  title: '2025 AI算力产业技术应用峰会',
  theme: '“算力下沉，应用落地”',
  time: '2025.04.02 8:30-9:10 签到',
  place: '杭州国际会展中心 3 楼 3A 会议厅',
}
