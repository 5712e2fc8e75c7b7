import { type Observable, of } from 'rxjs'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { TarnMobileService } from '#src/server_api/tarn_mobile_service.ts'

/** For developers who try a car on artists whose pages never come: it can take the place of a `Core`'s API. Nothing here makes one. */
export class MockAPI extends TarnMobileService {
  override getArtistPage(): Observable<ResponseFragment> {
    return of(ResponseFragment.initial)
  }
}
