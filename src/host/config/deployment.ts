/**
 * Settings that differ between installations: hosts, keys and names of older clients.
 * The values here are made up; each installation replaces them with its own.
 */

/** The domain of all sites that the client uses. */
export const DEPLOYMENT_DOMAIN = 'lanhe.example'

/** Identifies the taskbar group and the login item on Windows: it must never change. */
export const APP_ID = 'example.lanhe.oa'

const host = (site: string) => `${site}.${DEPLOYMENT_DOMAIN}`

const PRODUCTION = {
  api_base_url: `https://${host('oa')}`,
  poll_interval_seconds: 60,
  login_timeout_seconds: 300,
  http_timeout_seconds: 15,
  api_version: 7,
  update_manifest_url: `https://${host('oa')}/static/molvan/updates/update_manifest.json`,
  update_public_key: '8J8TebbHtzN5VLMvPn6quUTXuLgKde5HvRQKPP4t64Q=',
  link_allowed_hosts: ['oa', 'id', 'fenxi', 'dingdan', 'ai', 'nav', 'tu'].map(host),
  pixora_base_url: `https://${host('tu')}`,
  ai_v2_enabled: true,
  legacy_oa_client: {
    install_dir_candidates: ['%LOCALAPPDATA%\\Programs\\lanhe-client'],
    uninstaller_names: ['Uninstall lanhe-client.exe'],
    run_value_names: ['lanhe-client', 'electron.app.lanhe-client'],
  },
  order_upload: {
    keys: [
      {
        key_id: '25f251607d094506',
        public_key_spki_base64:
          'MIIBojANBgkqhkiG9w0BAQEFAAOCAY8AMIIBigKCAYEAoS0qhNMkUL5EsmP5mi5Cnhu9WX5Ig4PLlKJm0NcH4+Byvc5dzVYQ93fjJCWvfWbMXnyN4O7fVoWH9RJTfqd0Pm7R4v7hHJXf7fjajfRZFjpXBNJCG5xwFMzKE8NyC8mKzker3JGQ1H3JWjcv+6I5vii7RFuU5jmNB0IUhjSZY02uellUL3ynaaThMEiT0uh3Y64HSC9Aq+rNrvIogy/wvRs9YVHb1oLjs+v3NilwddHKWOTMxPlfS8u5YMOmtM5KJo4tLEr2ewIjDuvmiBkiRDWo5mYYiEhVp0izDvV8pQvzG/3T+ByGPvtPCnd8sD6N7mbZJBZxTBHI1oEV4n8XW2EtX2W+FCBgh4/QuGR+cFVLufMvDoW6FKAIt2rJypJ2s1UCY+lMabZDytLqiu7x5a5Izq2a+oTCmG1WC1PlSMhCWBmwc5ZaCUyjQrEjNaiZ51A9FQYaSX5t414u5PHFsU2upXp1eHEx3eWJ0kqEzpqwTFeK1aoY+MwkUpaK9zUTAgMBAAE=',
      },
    ],
  },
}

const DEVELOPMENT = {
  ...PRODUCTION,
  api_base_url: 'http://127.0.0.1:8014',
  api_version: 1,
  update_manifest_url: null,
  update_public_key: null,
  pixora_base_url: 'http://127.0.0.1:3000',
  /** The sample service has the matching private key. */
  order_upload: {
    keys: [
      {
        key_id: '638c7eff82d7729a',
        public_key_spki_base64:
          'MIIBojANBgkqhkiG9w0BAQEFAAOCAY8AMIIBigKCAYEAuV99mKKhDuMhbBUDnAk9NhCApooPOvb3czQDcDecY+guzm7jiBQGXM+Z7hVFtbKb982vN/GsS39xaeC9MPgTI8zpBBNm4tRes3m7QRh2TNydQ8iYimb2esRtWKp3Ebwo1YUAZQWJYpGU/fnFynEEli4VA1LotaScBH9wBIAD9FNlGp0UesruIziDbE6oMVmI6IQ8lkkg0nsdr90YL5SNzYupV7xNzJ1sbVpKLPrEcb75u7YFgiozFkjo85G0UotUHnsEgGLAfte8FHmb0SR9O9B2+uk3nHQCj/fYHda7HAX2Kj1BV80/wRu+rjCTKi8NJNKNw2G/tFc/PjHQE0pnCWPhBS1TjPxsuK3z/L72lko5vuzXk1NDiVuG09YvqByPuW/67UtvuqrmmKS1rdO/OiwaolGvqbwxgaXW0g37ADyyh3KYwXyk1uWMUbrC4jSpOSH43dyLEk3Pg0flJSt3j0lkkf+Cd5Sdf1CJeYSlj9Z6fWrGKwwuSHM49YxVLRWdAgMBAAE=',
      },
    ],
  },
}

/** The configurations of an installed client and of one that runs from its sources. */
export const BUILT_IN = Object.freeze({ production: PRODUCTION, development: DEVELOPMENT })
