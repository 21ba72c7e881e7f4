import DOMPurify from 'dompurify'

const FORMULA = 'http://www.w3.org/1998/Math/MathML'

/**
 * Stands before the ids and names of a text (`SANITIZE_NAMED_PROPS`): as global names of the page they could else pass for
 * what the app and its framework look for.
 */
const OWN = 'user-content-'

/** Where an attribute names an id: each of its words, behind its "#", or in its style. */
function placesOfIds(attribute: string): RegExp {
  if (/^(for|headers|aria-\w+by)$/.test(attribute)) return /(^|\s)(?=\S)/g
  return /^(xlink:href|href|usemap)$/.test(attribute) ? /^#(?=.)/ : /url\(["']?#/g
}

/**
 * A link opens beside the app, whether it stands in a text or, under another name, in a drawing, unless it leads to a place
 * in its text. In a formula browsers open it in the app's place whatever it says, so there it goes.
 */
DOMPurify.addHook('afterSanitizeAttributes', (element) => {
  if (element.namespaceURI === FORMULA) for (const name of ['href', 'xlink:href']) element.removeAttribute(name)
  const attributes = [...element.attributes]
  for (const attribute of attributes) {
    attribute.value = attribute.value.replace(placesOfIds(attribute.name), `$&${OWN}`)
  }
  if (!attributes.some(({ localName, value }) => localName === 'href' && !value.startsWith('#'))) return
  element.setAttribute('target', '_blank')
  element.setAttribute('rel', 'noopener')
})

/**
 * Markup from outside with links and pictures that work, and with nothing that runs or reaches the rest of the page. Its
 * box holds it (`Markup.vue`), but for what browsers lay over all boxes.
 */
export const clean = (markup: string) =>
  DOMPurify.sanitize(markup, {
    FORBID_TAGS: ['style', 'form', 'dialog'],
    FORBID_ATTR: ['popover'],
    SANITIZE_NAMED_PROPS: true,
  })
