import { asJsonObject, parseJson, readText, readTextList } from './json'

/** What depends on where the app runs. The server writes it into the page as JSON. */
export interface Settings {
  /** Where the service answers; the page's own origin unless told otherwise. */
  apiBaseUrl: string
  /** Hexadecimal; without a key requests go unsigned. */
  signingKey: string
  signingKeyId: string
  /** Hosts besides the service's own that serve its media files. */
  mediaHosts: string[]
  /** Changes whenever the server's pages for frames change. */
  frameVersion: string
  /** Style sheet of the icon font for agents' pages that may run scripts; none unless set. */
  iconFontUrl: string
  /** How this app is known to the companies whose accounts can sign in here. */
  qqAppId: string
  qqUniversalLink: string
  wechatAppId: string
  /** Shown where people ask who runs the service and how to reach it. */
  operatorAddress: string
  supportMail: string
  /** Where promotion videos are published: the platform's own domain, that of its share pages, its short links' host. */
  videoDomains: string[]
}

function readSettings(text: string, origin: string): Settings {
  let values: ReturnType<typeof asJsonObject>
  try {
    values = asJsonObject(parseJson(text))
  } catch (error) {
    console.error('settings in the page are no JSON', error)
  }
  const videoDomains = readTextList(values?.videoDomains)
  return {
    apiBaseUrl: readText(values?.apiBaseUrl, origin),
    signingKey: readText(values?.signingKey),
    signingKeyId: readText(values?.signingKeyId),
    mediaHosts: readTextList(values?.mediaHosts),
    frameVersion: readText(values?.frameVersion),
    iconFontUrl: readText(values?.iconFontUrl),
    qqAppId: readText(values?.qqAppId),
    qqUniversalLink: readText(values?.qqUniversalLink),
    wechatAppId: readText(values?.wechatAppId),
    operatorAddress: readText(values?.operatorAddress, '以运营方公布的为准'),
    supportMail: readText(values?.supportMail, 'service@lanting.example'),
    videoDomains: videoDomains.length === 3 ? videoDomains : ['douyin.com', 'iesdouyin.com', 'v.douyin.com'],
  }
}

const page = typeof document === 'undefined' ? undefined : document

/** Read these at each use and never copy them, so that tests can point the app at their own service. */
export const settings: Settings = readSettings(
  page?.getElementById('settings')?.textContent ?? '{}',
  page ? location.origin : 'http://localhost',
)
