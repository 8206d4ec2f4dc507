/**
 * Redirects requests for the OA service and for the site of the drawing application to the sample
 * service, which stands in for both. With OA_SERVICE_PORT, several clients can run side by side.
 */

/** The address of the OA service in the development configuration. */
const SERVICE = '127.0.0.1:8014'
/** The address of the drawing application's site in the development configuration. */
const DRAWING_SITE = '127.0.0.1:3000'
const EXPECTED = [SERVICE, DRAWING_SITE]
/** The address of the sample service. */
const place = process.env.OA_SERVICE_PORT ? `127.0.0.1:${process.env.OA_SERVICE_PORT}` : SERVICE

export const drawingSite = `http://${DRAWING_SITE}`

export const toService = (url: string) =>
  EXPECTED.reduce((now, expected) => now.replace(`//${expected}`, `//${place}`), url)

/** The Chromium switch that redirects the requests of browser tabs. */
export const serviceSwitch = `--host-resolver-rules=${EXPECTED.map((each) => `MAP ${each} ${place}`).join(',')}`
