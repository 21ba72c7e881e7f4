import DOMPurify from 'dompurify'

/** A link opens beside the app, whether it stands in a text or, under another name, in a drawing. */
DOMPurify.addHook('afterSanitizeAttributes', (element) => {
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
