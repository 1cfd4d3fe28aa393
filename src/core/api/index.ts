import { type Session, session } from '../session'
import { type ApiClient, buildClient } from './client'
import { complianceInterceptor, createAuthInterceptor, phoneBindInterceptor, signingInterceptor } from './interceptors'

export type { ApiClient, GetInput, PostInput, RequestOptions } from './client'
export { encodePathSegment, newRequestId } from './client'
export type { ApiEnvelope } from './envelope'
export { readEventStream, type StreamItem } from './eventStream'
export {
  ApiException,
  apiErrorTextOr,
  apiErrorTextUnless500,
  askList,
  askObject,
  envelopeCall,
  type FailureKind,
  failureKindOf,
  hasCode,
  hasPhoneBindCode,
  isFailureTold,
  isPhoneBindRequired,
  loggingCall,
  PhoneBindRequiredError,
  phoneBindMessage,
  RequestFailure,
  raiseApiError,
  raisingCall,
  UnclearAnswerError,
} from './failures'

function createApiClient(user: Session = session): ApiClient {
  return buildClient({
    interceptors: [createAuthInterceptor(user), signingInterceptor, complianceInterceptor, phoneBindInterceptor],
    headers: { 'X-Client-Capabilities': 'deziv_voice_v1,phone_bind_v1,post_agent_v1,account-picker' },
    receiveTimeout: 30_000,
  })
}

export const apiClient: ApiClient = createApiClient()

export const { apiGet, apiPost, apiPut, apiDelete, apiStream, apiFile } = apiClient
