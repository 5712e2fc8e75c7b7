import { focusable } from '../focus.ts'
import { defineElement } from '../nodes.ts'
import { observeSizes } from '../sizes.ts'

/** Cuts off what is higher than it may be: nobody sees that, and keys and screen readers don't find it either. */
defineElement('cut_off', {
  tag: 'div',
  attached({ dom }) {
    for (const box of [dom, ...dom.children]) sizes.observe(box)
  },
})

const sizes = observeSizes(entries => {
  for (const { target } of entries) leaveOutWhatIsCut(target.closest('.e-cut_off')!)
})

function leaveOutWhatIsCut(box: Element): void {
  const { bottom } = box.getBoundingClientRect()
  for (const control of box.querySelectorAll<HTMLElement>(focusable))
    control.inert = control.getBoundingClientRect().top >= bottom
}
