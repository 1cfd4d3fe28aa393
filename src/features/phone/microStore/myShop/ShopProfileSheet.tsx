import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { RestoredNotice } from '@/shared/restoredWork'
import { PrimaryButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { showAppSheet } from '@/ui/sheets'
import type { ShopProfile } from '../records/home'
import look from '../storeLook.module.css'
import { createKeptForm } from './keptForm'
import { PROFILE_KEY } from './myShop'

const SHORTEST_NAME = 2

export function createProfileForm({ shopName, shopIntro }: ShopProfile, done: (profile: ShopProfile) => void) {
  const { state, restored } = createKeptForm<ShopProfile>(PROFILE_KEY, { shopName, shopIntro })
  return {
    state,
    restored,
    submit() {
      const fields = state.get()
      const name = fields.shopName.trim()
      if ([...name].length < SHORTEST_NAME) return showToast('店铺名称至少需要2个字')
      done({ shopName: name, shopIntro: fields.shopIntro.trim() })
    },
  }
}

interface ShopProfileSheetProps {
  profile: ShopProfile
  onClose: (profile?: ShopProfile) => void
}

function ShopProfileSheet({ profile, onClose }: ShopProfileSheetProps) {
  const [form] = useState(() => createProfileForm(profile, onClose))
  const { shopName, shopIntro } = useHolder(form.state)
  return (
    <div className={`${look.store} ${look.sheet}`}>
      <FormSheet
        title="店铺资料"
        onClose={() => onClose()}
        testId="micro-shop-profile"
        footer={<PrimaryButton label="保存" onTap={form.submit} testId="micro-shop-save" />}
      >
        <RestoredNotice restored={form.restored} />
        <FormTextField
          label="店铺名称"
          maxLength={30}
          value={shopName}
          onChange={(name) => form.state.patch({ shopName: name })}
          testId="micro-shop-name"
        />
        <FormTextField
          label="店铺简介（可选）"
          minLines={3}
          maxLength={200}
          value={shopIntro}
          onChange={(intro) => form.state.patch({ shopIntro: intro })}
          testId="micro-shop-intro"
        />
      </FormSheet>
    </div>
  )
}

export const askProfile = (profile: ShopProfile): Promise<ShopProfile | undefined> =>
  showAppSheet<ShopProfile>(({ close }) => <ShopProfileSheet profile={profile} onClose={close} />)
