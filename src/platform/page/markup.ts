import DOMPurify from 'dompurify'

const FORMULA = 'http://www.w3.org/1998/Math/MathML'

/**
 * A link opens beside the app, whether it stands in a text or, under another name, in a drawing. In a formula browsers
 * open it in the app's place whatever it says, so there it goes.
 */
DOMPurify.addHook('afterSanitizeAttributes', (element) => {
  if (element.namespaceURI === FORMULA) for (const name of ['href', 'xlink:href']) element.removeAttribute(name)
  if (!element.matches('[*|href]')) return
  element.setAttribute('target', '_blank')
  element.setAttribute('rel', 'noopener')
})

/**
 * Markup from outside with links and pictures that work, and with nothing that runs or reaches the rest of the page. Its
 * box holds it (`Markup.vue`), but for what browsers lay over all boxes.
 */
export const clean = (markup: string) =>
  DOMPurify.sanitize(markup, { FORBID_TAGS: ['style', 'form', 'dialog'], FORBID_ATTR: ['popover'] })
