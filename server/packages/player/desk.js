// For browsers at a desk: the whole chapter on one page, and nothing to go on with later.
for (const element of document.querySelectorAll('header, footer')) element.remove()
