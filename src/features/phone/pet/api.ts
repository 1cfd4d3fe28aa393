import { ApiException, apiGet, apiPost, apiPut, askObject } from '@/core/api'
import { changeSurely, setSurely } from '@/shared/outbox'
import { type Care, type CareResult, type Pet, readCareResult, readPet, type Slot } from './petState'

export async function fetchPet(agentId: string): Promise<Pet> {
  if (!agentId) throw new ApiException('没有找到一起养宠物的好友')
  return readPet(await askObject('共同宠物加载失败', apiGet('/deziv/pet/state', { query: { model_id: agentId } })))
}

/** Each agent has only one pet, so a repeat could be refused although the first try has worked. */
export const adoptPet = (agentId: string): Promise<Pet> =>
  changeSurely(
    async () =>
      readPet(await askObject('共同宠物领养失败', apiPost('/deziv/pet/adopt', { body: { modelId: agentId } }))),
    async () => {
      const pet = await fetchPet(agentId)
      return pet.adopted && pet
    },
  )

export const renamePet = (agentId: string, name: string): Promise<Pet> =>
  setSurely(async () => {
    const call = apiPut('/deziv/pet/name', { body: { modelId: agentId, petName: name } })
    return readPet(await askObject('宠物名字保存失败', call))
  })

/** The service carries out each request id only once. */
export const careForPet = (agentId: string, care: Care, requestId: string): Promise<CareResult> =>
  setSurely(async () => {
    const call = apiPost('/deziv/pet/action', { body: { modelId: agentId, actionType: care, requestId } })
    return readCareResult(await askObject('宠物互动失败', call))
  })

/** If `itemId` is null, the slot is emptied. */
export const dressPet = (agentId: string, slot: Slot, itemId: string | null): Promise<Pet> =>
  setSurely(async () => {
    const call = apiPut('/deziv/pet/equipment', { body: { modelId: agentId, slotCode: slot, itemId } })
    return readPet(await askObject('宠物装扮保存失败', call))
  })
