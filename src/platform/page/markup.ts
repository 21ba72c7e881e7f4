import DOMPurify from 'dompurify'

/** A link opens beside the app. */
DOMPurify.addHook('afterSanitizeAttributes', (element) => {
  if (!element.hasAttribute('href')) return
  element.setAttribute('target', '_blank')
  element.setAttribute('rel', 'noopener')
})

/** Markup from outside with links and pictures that work, and with nothing that runs or reaches the rest of the page. */
export const clean = (markup: string) => DOMPurify.sanitize(markup, { FORBID_TAGS: ['style', 'form'] })
