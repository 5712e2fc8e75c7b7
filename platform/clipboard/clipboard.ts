import { Answer } from '../answer.ts'
import { pageActions } from '../page_actions.ts'

export interface Clipboard {
  setText(text: string): Promise<void>
}

export class ClipboardStandIn implements Clipboard {
  readonly answer = new Answer<[text: string], void>('clipboard.setText', text =>
    pageActions().writeClipboard(text),
  )
  readonly setText = this.answer.ask
}
