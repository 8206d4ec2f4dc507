import { lookup } from '../../core/tools/readers'

export type Tone = 'default' | 'primary' | 'success' | 'warning' | 'danger'

const STATUS_LABELS: Readonly<Record<string, string>> = {
  open: '待接单',
  pending: '待处理',
  in_progress: '进行中',
  doing: '进行中',
  check: '待验收',
  blocked: '卡住',
  overdue: '已逾期',
  done: '已完成',
  completed: '已完成',
  dropped: '已取消',
  cancelled: '已取消',
  rejected: '已退回',
}

const EXACT_TONES: Readonly<Record<string, Tone>> = {
  必办: 'danger',
  本周: 'warning',
  知会: 'default',
}

const anyOf = (text: string) => new RegExp(text.trim().split(/\s+/).join('|'))

/**
 * Words by tone. The first entry that matches the label decides: 未通过 is `danger` although it
 * contains 通过.
 */
const WORDS_BY_TONE: readonly (readonly [RegExp, Tone])[] = [
  [
    anyOf(`缺数 暂无 未启用 已取消 已撤销 不做 已过期 未开始 未验证 未到 只记录 停用 已读(?!取)
      不计入`),
    'default',
  ],
  [
    anyOf(`未通过 不通过 失败 不成功 未成功 严重 亏损 暴跌 骤降 失控 逾期 超时 阻塞 卡住 异常
      不正常 驳回 退回 紧急 变严重 变差 没效果 没改善 未见效 没见效 未达预期 未达标 不达标 断崖
      流失 对不上 有差异 不能上传 打不开 无效 不健康 毛利为负 超上限 负库存 没抓到 低于保本线`),
    'danger',
  ],
  [
    anyOf(`待验收 已提交 待同意 待拍板 待审核 待处理 待接单 待分配 未分配 待办 待完成 未完成
      待确认 待决定 待补 待上传 待填写 待提醒 待返回 待开放 待上架 待重放 待审批 待核 未填 未读
      未绑定 未授权 未登记 未配置 未登录 没登录 未映射 未发布 没有负责人 候选 预警 待定 还没定
      注意 风险 观望 下跌 沉默 预估 部分 不完整 有缺数 没到 缺一边 已传过 被拦住 已升级 催收中
      未同步 未核验 未齐 未实结`),
    'warning',
  ],
  [
    anyOf(`已办 已完成 已验收 已有用 正常 已恢复 恢复 通过 见效 有改善 好转 已生效 生效中 已闭环
      已上架 已填 已写 已绑定 已授权 已补全 已上传 已入库 已对上 对得上 全对上 已核 已实结 已同步
      已返回 已确认 已读取 已处理 已开通 已登录 已出图 已是最新 启用 成功 达标 完整 健康 计入
      到齐 已齐 有效 采全 可归因`),
    'success',
  ],
  [
    anyOf(`进行中 执行中 处理中 办理中 跟进中 排队中 专注中 试行 影子 新出现 机会 待回查 等来源确认
      已提醒 当前设备`),
    'primary',
  ],
]

/** The label of a status code. An unknown code is returned unchanged. */
export function tdStatusLabel(status?: string | null): string {
  if (!status?.trim()) return '缺数'
  return lookup(STATUS_LABELS, status) ?? status
}

/** The tone of a label or status code. */
export function tdStatusTone(label?: string | null): Tone {
  const text = tdStatusLabel(label)
  return (
    lookup(EXACT_TONES, text) ?? WORDS_BY_TONE.find(([words]) => words.test(text))?.[1] ?? 'default'
  )
}
