/*
 * Lets a seller edit the name and intro of the shop. Every change goes straight into the kept
 * state, so the text doesn't depend on the sheet staying open. Saving runs `readProfile`, and only
 * a valid, trimmed profile closes the sheet and resolves `askProfile` with it.
 */
import { useHolder } from '@/core/holders'
import type { KeptForm } from '@/shared/keptForm'
import { RestoredNotice } from '@/shared/restoredWork'
import { PrimaryButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { showAppSheet } from '@/ui/sheets'
import type { ShopProfile } from '../records/home'
import look from '../storeLook.module.css'

const SHORTEST_NAME = 2

/** Returns undefined and tells the user if the name is too short. */
export function readProfile(fields: ShopProfile): ShopProfile | undefined {
  const shopName = fields.shopName.trim()
  // Spreading counts code points instead of UTF-16 units, so '🌙🌊' counts as 2 and not 4. Spaces
  // are removed before, so ' 店 ' counts as 1 and is refused.
  if ([...shopName].length >= SHORTEST_NAME) return { shopName, shopIntro: fields.shopIntro.trim() }
  showToast('店铺名称至少需要2个字')
}

interface ShopProfileSheetProps {
  kept: KeptForm<ShopProfile>
  onClose: (profile?: ShopProfile) => void
}

function ShopProfileSheet({ kept: { state, restored }, onClose }: ShopProfileSheetProps) {
  const fields = useHolder(state)
  const { shopName, shopIntro } = fields
  const save = () => {
    const profile = readProfile(fields)
    // After a refusal the sheet stays open with the text as typed.
    if (profile) onClose(profile)
  }
  return (
    <div className={`${look.store} ${look.sheet}`}>
      <FormSheet
        title="店铺资料"
        onClose={() => onClose()}
        testId="micro-shop-profile"
        footer={<PrimaryButton label="保存" onTap={save} testId="micro-shop-save" />}
      >
        <RestoredNotice restored={restored} />
        <FormTextField
          label="店铺名称"
          maxLength={30}
          value={shopName}
          onChange={(name) => state.patch({ shopName: name })}
          testId="micro-shop-name"
        />
        <FormTextField
          label="店铺简介（可选）"
          minLines={3}
          maxLength={200}
          value={shopIntro}
          onChange={(intro) => state.patch({ shopIntro: intro })}
          testId="micro-shop-intro"
        />
      </FormSheet>
    </div>
  )
}

export const askProfile = (kept: KeptForm<ShopProfile>): Promise<ShopProfile | undefined> =>
  showAppSheet<ShopProfile>(({ close }) => <ShopProfileSheet kept={kept} onClose={close} />)
