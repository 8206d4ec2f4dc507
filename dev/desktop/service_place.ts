/**
 * Where the development configuration expects the OA service. OA_SERVICE_PORT moves it, for
 * requests and browser tabs alike, so that several clients can run side by side.
 */
const EXPECTED = '127.0.0.1:8014'
const place = process.env.OA_SERVICE_PORT ? `127.0.0.1:${process.env.OA_SERVICE_PORT}` : EXPECTED

export const toService = (url: string) => url.replace(`//${EXPECTED}`, `//${place}`)

export const serviceSwitch = `--host-resolver-rules=MAP ${EXPECTED} ${place}`
