import { type ReactNode, useRef } from 'react'
import { Double } from '#common/double.ts'
import { isEqual } from '#common/equality.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'

/** Where in the interface something is. */
interface Place {
  pageName?: string
  sectionName?: string
  itemDescription?: string
}

/** What a person did to a control. */
export interface InputReport<Value = string> {
  /** What happened. */
  value: Value
  /** The general type of the control, such as "button". */
  description?: string
  id?: string
}

/** Through this controls report. Without a receiver nothing is reported, whatever log points are further up. */
export interface InputDiagnostics {
  /** For controls that somebody adds to count or to measure: those that are there say in words what happened. */
  receiveInt?: (report: InputReport<number>) => void
  /** The same; a whole number keeps its decimal point. */
  receiveDouble?: (report: InputReport<number>) => void
  receiveString?: (report: InputReport) => void
}

const placeKey = inheritedKey<Place>('place in the interface', isEqual)
export const inputDiagnosticsKey = inheritedKey<InputDiagnostics>('input diagnostics')

/** For the handlers of controls, before they do what they were asked for. */
export function reportInput(context: ViewContext, description: string, value: string): void {
  context.read(inputDiagnosticsKey)?.receiveString?.({ value, description })
}

/** A handler that reports what a person did, and then does what that is for; without `act` it does neither. */
export const reported =
  (context: ViewContext, description: string, value: string, act: (() => void) | undefined) => () => {
    if (!act) return
    reportInput(context, description, value)
    act()
  }

export interface UiLogPointProps extends Place {
  /** A finer name than the item's, for this log point alone. */
  subItemDescription?: string
  children?: ReactNode
}

/**
 * Names a part of the interface. What people do to the controls in it is logged with these names, and with those of the
 * log points around it where it has none of its own.
 */
export function UiLogPoint({ subItemDescription, children, ...own }: UiLogPointProps) {
  const above = useInherited(placeKey)
  const place: Place = {
    pageName: own.pageName ?? above?.pageName,
    sectionName: own.sectionName ?? above?.sectionName,
    itemDescription: own.itemDescription ?? above?.itemDescription,
  }
  const path = useRef('')
  path.current = pathOf(place, subItemDescription)
  const receive = (report: InputReport<string | number | Double>) =>
    Loggers.userInput.info(path.current + bodyOf({ ...report, value: `${report.value}` }))
  const diagnostics = useRef<InputDiagnostics>({
    receiveInt: receive,
    receiveDouble: report => receive({ ...report, value: new Double(report.value) }),
    receiveString: receive,
  }).current
  return (
    <Inherited of={placeKey} value={place}>
      <Inherited of={inputDiagnosticsKey} value={diagnostics}>
        {children}
      </Inherited>
    </Inherited>
  )
}

export interface UiLogPointBuilderProps extends Pick<Place, 'sectionName' | 'itemDescription'> {
  /** Its context lies below the log point, so that handlers made here report through it. */
  builder: (context: ViewContext) => ReactNode
}

export function UiLogPointBuilder({ builder, ...names }: UiLogPointBuilderProps) {
  return (
    <UiLogPoint {...names}>
      <Built builder={builder} />
    </UiLogPoint>
  )
}

const Built = ({ builder }: Pick<UiLogPointBuilderProps, 'builder'>) => builder(useViewContext())

const joined = (parts: readonly (string | undefined)[], separator: string) =>
  parts.filter(part => part !== undefined).join(separator)

const labelled = (before: string, text: string | undefined, after = '') =>
  text === undefined ? undefined : before + text + after

function pathOf({ pageName, sectionName, itemDescription }: Place, subItem: string | undefined): string {
  const names = [
    labelled('', pageName, ' page'),
    labelled('', sectionName, ' section'),
    itemDescription,
    subItem,
  ]
  const path = joined(names, ' / ')
  return path && `${path} -> `
}

function bodyOf({ value, description, id }: InputReport): string {
  const types = joined([labelled('Identifier: ', id), labelled('General Type: ', description)], ', ')
  return types ? `${types} - ${value}` : value
}
