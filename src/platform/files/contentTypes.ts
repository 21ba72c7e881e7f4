/**
 * Finds the media type for a file name by its extension alone, without reading content. Text types
 * are looked up first and get a UTF-8 charset; the others are returned as listed.
 */
const TEXTS: Record<string, string> = {
  css: 'text/css',
  csv: 'text/csv',
  htm: 'text/html',
  html: 'text/html',
  js: 'text/javascript',
  json: 'application/json',
  mjs: 'text/javascript',
  svg: 'image/svg+xml',
  txt: 'text/plain',
  vtt: 'text/vtt',
  xhtml: 'application/xhtml+xml',
  xml: 'application/xml',
  xsd: 'application/xml',
}

/**
 * Keys must be lower case, as the extension is lowered before the lookup.
 */
const OTHERS: Record<string, string> = {
  gif: 'image/gif',
  ico: 'image/x-icon',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  m4a: 'audio/mp4',
  m4v: 'video/mp4',
  mp3: 'audio/mpeg',
  mp4: 'video/mp4',
  oga: 'audio/ogg',
  ogg: 'audio/ogg',
  ogv: 'video/ogg',
  otf: 'font/otf',
  pdf: 'application/pdf',
  png: 'image/png',
  swf: 'application/x-shockwave-flash',
  ttf: 'font/ttf',
  wasm: 'application/wasm',
  wav: 'audio/wav',
  webm: 'video/webm',
  webmanifest: 'application/manifest+json',
  webp: 'image/webp',
  woff: 'font/woff',
  woff2: 'font/woff2',
}

export function contentTypeOf(fileName: string): string {
  // Without a dot, `lastIndexOf` gives -1 and the slice starts at 0, so the whole name counts:
  // "README" becomes "readme", which neither table lists, and ends as plain bytes.
  const extension = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase()
  const text = TEXTS[extension]
  return text ? `${text}; charset=utf-8` : (OTHERS[extension] ?? 'application/octet-stream')
}
