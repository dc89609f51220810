/**
 * Holds the operators' fixed texts as HTML fragments in two maps, one for documents and one for
 * announcements. Both are built with `Object.entries`, which turns keys into strings. An
 * announcement must therefore be looked up with '1': the number 1 finds nothing, although the
 * literal is written with numbers.
 */
interface Document {
  title: string
  html: string
}

/** What the operators wrote, by the key under which the app asks for it. */
export const documents = new Map(Object.entries<Document>({
  the_cancellation_msg: {
    title: '注销账号',
    html: `
      <h3>注销前请确认</h3>
      <p>账号注销后无法恢复，以下内容将被清除：</p>
      <ul>
        <li>个人资料、头像、昵称和个人标签</li>
        <li>算力豆余额和会员权益</li>
        <li>未完成的订单、报价和售后记录</li>
      </ul>
      <p>群聊中已发送的消息会保留，发送人显示为“已注销用户”。由您担任群主的群聊，请先移交给其他成员。</p>`,
  },
  sys_about_us: {
    title: '关于我们',
    html: `
      <p>Orvane 是算力硬件从业者每天在用的工具：在群里发布询价、求购和现货，当天谈成，当天发货。</p>
      <p>我们也提供行情指数、二手交易和商城，让每一次报价都有据可依。</p>
      <p>客服时间：工作日 9:00 – 18:00</p>`,
  },
  sys_certificate: {
    title: '资质证明',
    html: `
      <p>本平台由具备增值电信业务经营许可的企业运营。需要核验资质原件的商户，请联系官方客服。</p>
      <p><img src="/art/photo-aisle.svg" alt="机房"></p>`,
  },
}))

/** Announcements, by number. */
export const announcements = new Map(Object.entries<Document>({
  1: {
    title: '系统维护通知',
    html: '<p>本周日凌晨 2:00 至 4:00 进行系统维护，期间行情和支付可能短暂不可用，聊天不受影响。</p>',
  },
  2: {
    title: '谨防线下转账',
    html: '<p>请通过平台订单付款。对方要求私下转账时，请先核实身份，并在聊天中保留记录。</p>',
  },
}))
