/*
 * Shows a menu in a floating dialog and passes each choice on to the subclass, which supplies the
 * items and decides what a choice does. The dialog manager holds the dialog under the subclass's
 * id, and the box inside listens to the menu object, so a notification redraws it with the current
 * title and items.
 */
import type { ReactNode } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { InteractionHighlighter } from '#src/design_system/controls/interaction_highlighter.tsx'
import type { IdentifierMenuTitlePair } from '#src/design_system/controls/menus/menu_items.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ModelessDialog } from './modeless_dialog.tsx'
import { type ModelessDialogManager, modelessDialogManagerKey } from './modeless_dialog_manager.tsx'

/** A few things to choose from, at the foot of a screen that stays usable. It tells its view of other items. */
export abstract class BaseModelessMenuBoxOverlay extends ChangeNotifier {
  /**
   * The manager keeps one dialog for each id, so showing another menu with the same id closes this
   * one.
   */
  protected abstract readonly dialogId: string
  abstract readonly title: ReactNode
  abstract get menuItems(): readonly IdentifierMenuTitlePair[]
  /** Other items come with another key. */
  abstract get contentKey(): string
  abstract shouldCloseMenuOnSelection(id: string): boolean
  abstract onItemSelected(id: string): void
  #manager: ModelessDialogManager | undefined

  /** In the store around the view, unless another one is given. */
  show(context: ViewContext, manager = context.read(modelessDialogManagerKey)): void {
    // Remembered so that a selection closes the dialog in the store where it was shown.
    this.#manager = manager
    const dialog = new ModelessDialog({
      build: () => <MenuBox menu={this} />,
      contentPadding: { padding: 0 },
      useRootOverlay: true,
    })
    manager?.show(context, dialog, this.dialogId)
  }

  select(id: string): void {
    // Closing comes before `onItemSelected`, which may therefore show a dialog under the same id;
    // closing afterwards would take that new one away.
    if (this.shouldCloseMenuOnSelection(id)) this.#manager?.close(this.dialogId)
    this.onItemSelected(id)
    // A menu that stays open redraws here, so a subclass whose items depend on the choice needn't
    // notify for it.
    this.notifyListeners()
  }
}

const frame = { height: 50, alignItems: 'center', justifyContent: 'center' } as const

function MenuBox({ menu }: { menu: BaseModelessMenuBoxOverlay }) {
  // The dialog is always built with the same menu object, so changed items show through this
  // subscription and not through new props.
  useListenable(menu)
  // With the same `contentKey` the items update in place; another key makes a new view for the
  // switcher.
  return (
    <CrossFadeSwitcher rate="slow" passesConstraintsThrough>
      <View key={menu.contentKey}>
        <View style={frame}>{menu.title}</View>
        {menu.menuItems.map(({ identifier, title }) => (
          <View key={identifier}>
            <StandardSeparator />
            <InteractionHighlighter
              automationId={`menu_box_${identifier}`}
              onTap={() => menu.select(identifier)}
              style={frame}
            >
              <BodyText bodyTextType="bodyText2" highlightValue>
                {title}
              </BodyText>
            </InteractionHighlighter>
          </View>
        ))}
      </View>
    </CrossFadeSwitcher>
  )
}
