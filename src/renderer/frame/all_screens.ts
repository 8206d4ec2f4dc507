/** All screens of the client, gathered from the `screens.ts` of each area. */
import { defineAsyncComponent } from 'vue'
import type { AsyncComponentLoader, Component } from 'vue'
import type { ScreenName, Screens } from '../routes/catalog'

const areas = import.meta.glob<Screens>('../areas/*/screens.ts', { eager: true, import: 'screens' })
const LOADS: Readonly<Record<string, AsyncComponentLoader>> = Object.assign(
  {},
  ...Object.values(areas),
)

/** A screen is loaded when it is first shown, and kept. */
const SCREENS: Readonly<Record<string, Component>> = Object.fromEntries(
  Object.entries(LOADS).map(([screen, load]) => [screen, defineAsyncComponent(load)]),
)

/** Loads a screen that will be shown in a moment. */
export const preloadPage = (screen: ScreenName) => void LOADS[screen]?.()

export const placeholderPage = defineAsyncComponent(() => import('./placeholder_page.vue'))

/** Null while there is no such screen. */
export const pageOf = (screen: ScreenName): Component | null => SCREENS[screen] ?? null
