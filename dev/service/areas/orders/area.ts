/*
 * Connects the order routes to the clock, the processing time and the manage area's upload
 * permission.
 */
import type { Area } from '../../area'
import { area as manage } from '../manage/area'
import { createOrderRoutes } from './orders'

export const area: Area = ({ now, use, amounts }) => ({
  routes: createOrderRoutes({
    now,
    wait: amounts.orderWait,
    mayUpload: use(manage).mayUpload,
  }),
})
