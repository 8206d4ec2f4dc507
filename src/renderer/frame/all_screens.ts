/** All screens of the client, collected from the `screens.ts` of each area. */
import { defineAsyncComponent } from 'vue'
import type { AsyncComponentLoader, Component } from 'vue'
import type { ScreenName, Screens } from '../routes/catalog'

const areas = import.meta.glob<Screens>('../areas/*/screens.ts', { eager: true, import: 'screens' })
const LOADS: Readonly<Record<string, AsyncComponentLoader>> = Object.assign(
  {},
  ...Object.values(areas),
)

/** The components of the screens. Each is loaded when it is first shown. */
const SCREENS: Readonly<Record<string, Component>> = Object.fromEntries(
  Object.entries(LOADS).map(([screen, load]) => [screen, defineAsyncComponent(load)]),
)

/** Loads the code of a screen that is about to be shown. */
export const preloadScreen = (screen: ScreenName) => void LOADS[screen]?.()

/** The component of a screen; null if no area has one. */
export const componentOf = (screen: ScreenName): Component | null => SCREENS[screen] ?? null
