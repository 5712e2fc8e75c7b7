import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { S } from '#src/l10n/s.ts'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/** Settles with whether nobody has the name yet; none when the user then wants to think of another one. */
export async function validateNameAsUnique(
  context: ViewContext,
  isUnique: boolean,
  { title, message }: { title: string; message: string },
): Promise<boolean | undefined> {
  if (isUnique) return true
  const isAccepted = await showWarningPrompt(context, {
    type: 'standard',
    title,
    body: <BodyText bodyTextType="bodyText2">{message}</BodyText>,
    confirmText: S.of(context).save,
    onConfirm: () => {},
  })
  return isAccepted ? false : undefined
}
