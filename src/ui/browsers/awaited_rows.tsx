/*
 * Draws a simple row for an object of whatever metadata type it is given. The type and id go to
 * `CoreObjectWidget`, whose builder receives the object; picture and text are then read from its
 * state through loose casts, since the kinds name their fields differently.
 */
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import type { CoreObjects } from '#src/library/objects/core_objects_manager.ts'
import type { MetadataType } from '#src/records/metadata.ts'
import { Navigate } from '#src/ui/app_body/navigate.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { GenericDetailItemRow } from '#src/ui/objects/generic_detail_item_row.tsx'
import { UriImage } from '#src/ui/scaffold/uri_image.tsx'

// Stand in for the rows and tiles of kinds of objects that have none of their own yet.

interface PlainProps {
  type: MetadataType
  id: string
}

/**
 * A title wins over a name; `??` passes over only null and undefined, so an empty title is kept.
 */
const textOf = ({ state }: CoreObjects[MetadataType]) =>
  String((state as { title?: string }).title ?? (state as { name?: string }).name)

const uriOf = ({ state }: CoreObjects[MetadataType]) => (state as { imageUri?: string }).imageUri

/**
 * A component rather than a plain helper, because it calls the hook `useCore`.
 */
const Picture = ({ uri, size }: { uri: string | undefined; size: number }) => (
  <UriImage core={useCore()} uri={uri} aspectRatio="1by1" style={{ width: size, height: size }} />
)

export const PlainRow = ({ type, id }: PlainProps) => (
  <CoreObjectWidget
    type={type}
    objectId={id}
    fetchOnDemand
    builder={object => (
      <GenericDetailItemRow
        automationId={`${type}_row`}
        image={<Picture uri={uriOf(object)} size={64} />}
        onTap={context => Navigate.pageForObjectType(context, id)}
      >
        <BodyText bodyTextType="bodyText1" wrapText={false} overflowType="ellipsis">
          {textOf(object)}
        </BodyText>
      </GenericDetailItemRow>
    )}
  />
)
