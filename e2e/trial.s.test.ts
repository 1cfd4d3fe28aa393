import { test } from './kit'
import { makeSheet } from './trial.sheet'
test('s', async ({ page }) => {
  await makeSheet(page, ['create1','create2','create3','create4','create5'], 'a')
  await makeSheet(page, ['create6','create7','lists','lists1','lists2'], 'b')
  await makeSheet(page, ['lists3','music','music2','voice','voice2'], 'c')
  await makeSheet(page, ['tags','tags2'], 'd')
})
