/** What the page itself has to say: `document.body.dataset.notice`, for whoever sees or hears it. */
export function followNotice(): void {
  const { body } = document
  const notice = body.appendChild(document.createElement('div'))
  notice.className = 'notice'
  notice.setAttribute('role', 'alert')
  new MutationObserver(() => {
    notice.textContent = body.dataset.notice ?? ''
  }).observe(body, { attributeFilter: ['data-notice'] })
}
