/** The shop that is selected in the top bar, and the shops to choose from. */
import { computed, reactive, readonly } from 'vue'
import {
  isCollectedShop,
  NAMELESS_SHOP,
  OFFLINE_SHOP,
  OFFLINE_SHOP_LABEL,
  shopDaysOf,
  tdShopOptions,
} from '../../../base/top_bar_state/shops'
import { tdView } from '../../../base/top_bar_state/td_view'
import { dashboardTable } from './dashboard_tables'

const shopRows = () => dashboardTable('pub_kpi_shop_day')

/** All known shops, even if one is selected. */
function knownShops() {
  const all = dashboardTable('all_shops')
  return all.length > 0 ? all : shopRows()
}

/** The options of the shop filter in the top bar. */
export const currentShopOptions = () => tdShopOptions(knownShops())

function shopName(code: string): string {
  if (code === OFFLINE_SHOP) return OFFLINE_SHOP_LABEL
  const name = knownShops().find((row) => row.shop_code === code)?.shop_name
  return typeof name === 'string' && name !== '' ? name : NAMELESS_SHOP
}

const shopCode = computed(() => (isCollectedShop(tdView.shop) ? tdView.shop : null))

/** The shop that is selected in the top bar. Its days aren't shown on any screen yet. */
export const tdShop = readonly(
  reactive({
    code: shopCode,
    name: computed(() => (shopCode.value === null ? '' : shopName(shopCode.value))),
    days: computed(() =>
      shopCode.value === null || shopCode.value === OFFLINE_SHOP
        ? []
        : shopDaysOf(shopRows(), shopCode.value, tdView.caliber),
    ),
  }),
)
