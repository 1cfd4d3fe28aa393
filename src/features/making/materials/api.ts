import { ApiException, apiPost, raisingCall } from '@/core/api'
import { changeSurely, removeSurely, setSurely } from '@/shared/outbox'
import { type Material, readMaterialList } from './material'

export async function fetchMaterials(): Promise<readonly Material[]> {
  const materials = readMaterialList(await raisingCall('加载失败，请稍后重试', apiPost('/model/getAllSu')))
  if (!materials) throw new ApiException('获取素材接口返回的数据不是列表')
  return materials
}

export const deleteMaterial = removeSurely((id) =>
  raisingCall('删除失败', apiPost('/model/deleteSu', { body: { id } })),
)

export async function renameMaterial(id: string, name: string): Promise<void> {
  await setSurely(() => raisingCall('改名失败', apiPost('/model/renameSu', { body: { id, name } })))
}

/** Saves a generated picture in the library, unless it is already there: several pages offer to save it. */
export async function savePictureToLibrary(imageUrl: string): Promise<void> {
  const body = { avatar_url: imageUrl, type: 0 }
  // only counts pictures, because a video that was made from this one may have it as its cover
  const isThere = async () =>
    (await fetchMaterials()).some((material) => material.kind === 'image' && material.imageUrl === imageUrl)
  if (await isThere().catch(() => false)) return
  await changeSurely(() => raisingCall('保存到素材库失败', apiPost('/model/saveSu', { body })), isThere)
}
