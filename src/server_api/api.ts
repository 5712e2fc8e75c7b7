import type { ContentApi } from '#src/library/objects/content_api.ts'
import { ApiPages } from './api_pages.ts'
import { FocusCalls } from './focus_calls.ts'
import { ListCalls } from './list_calls.ts'
import { ObjectCalls } from './object_calls.ts'
import { PageCalls } from './page_calls.ts'
import { RadioCalls } from './radio_calls.ts'

/** All that a `Core` asks its server for. The service locator has one while the `Core` lives. */
export class API
  extends ObjectCalls(RadioCalls(FocusCalls(ListCalls(PageCalls(ApiPages)))))
  implements ContentApi {}
