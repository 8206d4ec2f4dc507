/** Six sample persons to log in as. */

export type Role = 'hq' | 'branch_boss' | 'operator' | 'service' | 'platform_admin'

export const ROLE_NAMES: Readonly<Record<Role, string>> = {
  hq: '总部',
  branch_boss: '老板',
  operator: '运营',
  service: '客服',
  platform_admin: '平台管理员',
}

/**
 * Also describes the other employees, who are built with the same helper and use their number as
 * key.
 */
export interface Person {
  /** Short name for tests and for the login page. */
  readonly key: string
  /**
   * Derived from personNo, never set by hand.
   */
  readonly id: number
  /**
   * Two letters followed by digits; the id depends on this form.
   */
  readonly personNo: string
  readonly name: string
  /**
   * Null for an account without a role, which the staff list leaves out.
   */
  readonly role: Role | null
  readonly company: string
  /** Shown on the login page: what this person can see. */
  readonly about: string
}

/**
 * Drops the two letters and reads the rest as a number: `LH1008` gives 1008 and `LH0002` gives 2.
 * Numbers that differ just in their letters would share an id, so the digits must be unique.
 */
export const person = (fields: Omit<Person, 'id'>): Person => ({
  ...fields,
  id: Number(fields.personNo.slice(2)),
})

/**
 * These persons come first in the staff list, so a search by role and company finds them before
 * their colleagues.
 */
export const PEOPLE: readonly Person[] = [
  person({
    key: 'hq',
    personNo: 'LH1008',
    name: '沈书岚',
    role: 'hq',
    company: 'HQ',
    about: '看全部五家公司，能按公司切换',
  }),
  person({
    key: 'boss',
    personNo: 'SY2001',
    name: '顾明岩',
    role: 'branch_boss',
    company: 'SH03',
    about: '看素岩整家公司，能派单和催办',
  }),
  person({
    key: 'operator',
    personNo: 'CX3016',
    name: '程小溪',
    role: 'operator',
    company: 'SH01',
    about: '办橙溪店铺的订单、推广和商品',
  }),
  person({
    key: 'service',
    personNo: 'MT4012',
    name: '莫晚棠',
    role: 'service',
    company: 'SH04',
    about: '接待墨棠的客户，跟进售后',
  }),
  person({
    key: 'admin',
    personNo: 'LH0002',
    name: '周予安',
    role: 'platform_admin',
    company: 'HQ',
    about: '管理平台，能切换成别人的视角',
  }),
  person({
    key: 'none',
    personNo: 'YF5020',
    name: '范一帆',
    role: null,
    company: 'SH02',
    about: '新同事，账号还没有分配角色',
  }),
]
