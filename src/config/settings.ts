/**
 * What a deployment decides, read from the environment while the app is built. `.env.example` tells
 * what each one means; the defaults reach the stand-in servers, which answer on the app's own origin.
 */
const env = import.meta.env

export const choose = (value: unknown, otherwise: string) => String(value || otherwise)

/** An address that paths are appended to: it ends with a slash. */
const base = (value: unknown, otherwise: string) => choose(value, otherwise).replace(/\/?$/, '/')

export const settings = {
  appId: choose(env.VITE_APP_ID, '5f0c7a2e-91b4-4d38-8a6b-2c7e94d1b350'),
  edition: choose(env.VITE_EDITION, 'halvenoreg'),
  editionByAddress: choose(env.VITE_EDITION_BY_ADDRESS, 'no') === 'yes',

  businessUrl: base(env.VITE_BUSINESS_URL, '/business/'),
  /** Where one server answers for everything: the business server's folder "api/", on the app's own origin "/api/". */
  singleServerUrl: base(env.VITE_BUSINESS_URL, '/').replace(/(\/api)?\/$/, '/api/'),
  platformUrl: base(env.VITE_PLATFORM_URL, '/platform/qtv-mobile-api/api/'),
  platformUserUrl: base(env.VITE_PLATFORM_USER_URL, '/platform/qtv-mobile-api/api-user/'),
  /** The gateway in front of the platform: the account page asks it for the newest version. */
  gatewayUrl: base(env.VITE_GATEWAY_URL, '/platform/'),
  /** 16 characters, the same as the business server's. */
  loginKey: choose(env.VITE_LOGIN_KEY, 'velmora-demo-key'),

  /** Where the privacy policy and the service agreement stand. */
  legalUrl: base(env.VITE_LEGAL_URL, '/platform/qtv-mobile-api/app/'),
  /** The web apps of the engineering department and of the inspectors. */
  engineeringUrl: base(env.VITE_ENGINEERING_URL, '/platform/qtv-mobile-api/outside/'),
  inspectionUrl: base(env.VITE_INSPECTION_URL, '/platform/qtv-mobile-api/outside/'),
  /** The web app with the forms of the work-order flows. */
  workOrderUrl: choose(env.VITE_WORK_ORDER_URL, '/platform/qtv-mobile-api/outside/workOrder'),

  /** Where customers pay: a printed notice carries these as QR codes. */
  payment: {
    wechatUrl: choose(env.VITE_PAYMENT_WECHAT_URL, 'https://pay.example/wechat/velmora-stand-in'),
    alipayUrl: choose(env.VITE_PAYMENT_ALIPAY_URL, 'https://pay.example/alipay/1'),
  },

  /** Public key of the server that sends push messages; empty: there is none. */
  pushKey: choose(env.VITE_PUSH_KEY, ''),

  /** The script by which a page talks to the messenger that it runs in; empty: there is none. */
  messengerUrl: choose(env.VITE_MESSENGER_URL, ''),

  recognition: {
    url: base(env.VITE_RECOGNITION_URL, '/services/recognition/'),
    /** The service knows its users and its pictures under two names. */
    tenantCode: choose(env.VITE_RECOGNITION_TENANT, 'deaa'),
    scanTenantCode: choose(env.VITE_RECOGNITION_SCAN_TENANT, 'vmtk'),
    username: choose(env.VITE_RECOGNITION_USERNAME, 'stand-in'),
    password: choose(env.VITE_RECOGNITION_PASSWORD, 'stand-in'),
  },
  geocoder: {
    url: base(env.VITE_GEOCODER_URL, '/services/map/'),
    key: choose(env.VITE_GEOCODER_KEY, 'stand-in'),
  },
  map: {
    /** "{s}" in the address stands for the tile servers 1 to 6. */
    tilesUrl: choose(env.VITE_MAP_TILES_URL, '/services/map/tiles'),
    tilesKey: choose(env.VITE_MAP_TILES_KEY, 'stand-in'),
    /** The pipes of the town, from the utility's own map server. */
    pipesUrl: choose(env.VITE_MAP_PIPES_URL, '/services/map/mobile/geoserver/talquin/wms'),
    /** Hands a place over to the phone's map app. */
    markerUrl: choose(env.VITE_MAP_MARKER_URL, 'https://uri.amap.com/marker'),
    /** Where a map begins that has no point yet: longitude and latitude. */
    centre: choose(env.VITE_MAP_CENTRE, '118.8012,32.0521'),
  },
  /** Where staff clock in: the site's name, and its longitude and latitude in GCJ-02. */
  signSite: {
    name: choose(env.VITE_SIGN_SITE_NAME, 'Halvenor水务'),
    point: choose(env.VITE_SIGN_SITE_POINT, '118.8012,32.0521'),
  },
  /** The platform of meters that are read, and shut, from afar. It knows the utility by an id of its own. */
  remoteMeters: {
    url: base(env.VITE_REMOTE_METERS_URL, '/services/remote-meters/'),
    appId: choose(env.VITE_REMOTE_METERS_APP_ID, 'vm000000000000000si'),
  },
  /** The meter warehouse and, beside it, the store of its files. */
  warehouseUrl: base(env.VITE_WAREHOUSE_URL, '/services/warehouse/'),
  /** Where the workflow engine takes the logs of building sites; empty: nowhere. */
  constructionLog: choose(env.VITE_CONSTRUCTION_LOG, ''),
  workflowPlatformUrl: base(env.VITE_WORKFLOW_PLATFORM_URL, '/services/workflow-platform/'),
}
