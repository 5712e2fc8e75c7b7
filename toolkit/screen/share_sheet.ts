const look = {
  sheet:
    'border: 0; border-radius: 12px; padding: 16px; font: 16px/1.5 Lato, system-ui; color-scheme: light dark',
  form: 'display: grid; gap: 12px; width: min(320px, 80vw)',
  control: 'font: inherit; padding: 8px',
}

export interface SharedLink {
  url: string
  title?: string
  /** Of the button, in the user's language. */
  copyLabel?: string
}

/** For browsers that have none of their own: the link, to be copied. */
export async function showShareSheet({ url, title = '', copyLabel = 'Copy' }: SharedLink) {
  const sheet = document.createElement('dialog')
  const form = Object.assign(document.createElement('form'), { method: 'dialog' })
  const link = Object.assign(document.createElement('input'), {
    value: url,
    readOnly: true,
    ariaLabel: title,
  })
  const copy = Object.assign(document.createElement('button'), { value: 'copied', textContent: copyLabel })
  sheet.style.cssText = look.sheet
  form.style.cssText = look.form
  for (const control of [link, copy]) control.style.cssText = look.control
  form.append(title, link, copy)
  sheet.append(form)
  // What happens in it is none of the phone's business.
  for (const type of ['keydown', 'pointerdown'])
    sheet.addEventListener(type, event => event.stopPropagation())
  // A tap beside it is enough to be rid of it.
  sheet.setAttribute('closedby', 'any')
  document.body.append(sheet)
  sheet.showModal()
  link.select()
  link.scrollLeft = 0
  await new Promise(resolve => sheet.addEventListener('close', resolve))
  sheet.remove()
  if (sheet.returnValue !== 'copied') return 'dismissed'
  await navigator.clipboard.writeText(url)
  return 'success'
}
