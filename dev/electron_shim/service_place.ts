/**
 * The addresses where the development configuration expects the OA service and the site of the
 * drawing application. The sample service stands in for both. OA_SERVICE_PORT redirects requests
 * and browser tabs to another port, so that several clients can run side by side.
 */
const SERVICE = '127.0.0.1:8014'
const DRAWING_SITE = '127.0.0.1:3000'
const EXPECTED = [SERVICE, DRAWING_SITE]
const place = process.env.OA_SERVICE_PORT ? `127.0.0.1:${process.env.OA_SERVICE_PORT}` : SERVICE

export const drawingSite = `http://${DRAWING_SITE}`

export const toService = (url: string) =>
  EXPECTED.reduce((now, expected) => now.replace(`//${expected}`, `//${place}`), url)

export const serviceSwitch = `--host-resolver-rules=${EXPECTED.map((each) => `MAP ${each} ${place}`).join(',')}`
