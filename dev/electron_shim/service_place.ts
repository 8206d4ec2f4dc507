/**
 * Where the development configuration expects the OA service and the site of the drawing
 * application, which the sample service both stands for. OA_SERVICE_PORT moves it, for requests and
 * browser tabs alike, so that several clients can run side by side.
 */
const SERVICE = '127.0.0.1:8014'
const DRAWING_SITE = '127.0.0.1:3000'
const EXPECTED = [SERVICE, DRAWING_SITE]
const place = process.env.OA_SERVICE_PORT ? `127.0.0.1:${process.env.OA_SERVICE_PORT}` : SERVICE

export const drawingSite = `http://${DRAWING_SITE}`

export const toService = (url: string) =>
  EXPECTED.reduce((now, expected) => now.replace(`//${expected}`, `//${place}`), url)

export const serviceSwitch = `--host-resolver-rules=${EXPECTED.map((each) => `MAP ${each} ${place}`).join(',')}`
