/*
 * Builds the texts of the account screen: profile rows for the signed-in user and fixed lists of
 * facts and planned notifications. A name, company, account number or version that is absent falls
 * back to one shared text, so the list keeps its rows when a value is missing.
 */
import { companyShortName } from '../../../../core/companies'
import { nonBlank } from '../../../../core/tools/readers'
import type { Me } from '../../../../shared/records'
import { roleNameOf } from '../../../base/roles'

const MISSING = '暂时没有'

/**
 * Prefers the trimmed name from the profile, and a blank name counts as none. Otherwise the name
 * is looked up by `company_id`, with the id itself as the second argument. Without an id, the
 * result is `MISSING`.
 */
export function companyNameOf(me: Me | null): string {
  const name = nonBlank(me?.company_name)?.trim()
  if (name) return name
  return me?.company_id ? companyShortName(me.company_id, me.company_id) : MISSING
}

/** The profile of the signed-in user. */
export const identityRows = (me: Me | null, version: string | undefined) => [
  { label: '姓名', text: nonBlank(me?.name) ?? MISSING },
  { label: '身份', text: roleNameOf(me) + (me?.viewing_as === true ? '（只读查看）' : '') },
  { label: '公司', text: companyNameOf(me) },
  { label: '登录账号', text: nonBlank(me?.person_no) ?? MISSING },
  { label: '账号来源', text: '统一通行证' },
  { label: '客户端版本', text: version ?? MISSING },
]

/** A fact that takes the full width of the list. */
const line = (label: string, text: string) => ({ label, text, wide: true })

export const IDENTITY_FACTS = [
  line('当前身份', '按通行证下发：总部 / 分公司老板 / 运营 / 平台管理员'),
  line('公司范围', '服务器按身份裁数据和入口，同一份数据分公司之间互相看不到'),
  line('切换视角', '平台管理员可以在工作台切成别人的身份只读查看；业务身份没有这个口子'),
  line('账号停用', '停用后本机会话失效，需要联系本公司负责人或平台管理员'),
]

export const PASSWORD_FACTS = [
  line('修改密码', '修改的是当前登录账号自己的密码；只读查看时不能操作。'),
  line('改绑邮箱', '邮箱用来找回密码和收重要提醒；改完要收一次验证邮件。'),
  line('登录设备', '本页能看最近的登录记录；要下线某一台在通行证设置里操作。'),
]

/** Planned kinds of notifications. They are shown with a disabled switch. */
export const COMING_CHOICES = [
  { key: 'popup', label: 'OA 弹窗提醒', note: '待办和到期的事弹一次' },
  { key: 'digest', label: '每日摘要', note: '每天 09:00 一份今天要办的事' },
  { key: 'mail', label: '邮件提醒', note: '重要的几条发到邮箱' },
  { key: 'qq', label: 'QQ 机器人', note: '不在电脑前也能收到' },
]
