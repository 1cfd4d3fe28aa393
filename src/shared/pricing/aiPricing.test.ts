/*
 * Feeds odd fields to the price parser and compares only the listed results, since `toMatchObject`
 * ignores other keys. The rows cover missing values, wrong types, contradicting limits, flags and
 * model names.
 */
import { expect, test } from 'vitest'
import { fallbackPricing, parseAiPricing } from './aiPricing'

// The first row overrides the discount, because `fallbackPricing` turns it on while an empty
// source leaves it off. In the row with 40 and 30 rounds, the maximum rises to 40, and the usual
// default of 50 is then clamped to 40.
test.each([
  [{}, { ...fallbackPricing, generationDiscountEnabled: false }],
  [
    { generationCost: 5, generationOriginalCost: 3 },
    { generationCost: 5, generationOriginalCost: 5 },
  ],
  [{ thinkingMultiplier: 1 }, { thinkingMultiplier: 2 }],
  [
    { thinkingMultiplier: 'x', ttsBaseCost: -1, imageGenerationCost: '30' },
    { thinkingMultiplier: 2, ttsBaseCost: 1, imageGenerationCost: 30 },
  ],
  [
    { longMemoryMinRounds: 40, longMemoryMaxRounds: 30 },
    { longMemoryMinRounds: 40, longMemoryMaxRounds: 40, longMemoryDefaultRounds: 40 },
  ],
  [
    { diaryEnabled: null, impressionEnabled: 1 },
    { diaryEnabled: false, impressionEnabled: true, phoneInspectionEnabled: true },
  ],
  [
    { phoneInspectionFreeAvailable: 'TRUE ', diaryFreeAvailable: 'yes' },
    { phoneInspectionFreeAvailable: true, diaryFreeAvailable: false },
  ],
  [
    { regenerationDisplayModel: ' Tide 2.5 ', inspirationDisplayModel: '别的' },
    { regenerationDisplayModel: 'Tide 2.5', inspirationDisplayModel: '灵感模型' },
  ],
  [{ regenerationDisplayModel: 'a'.repeat(65) }, { regenerationDisplayModel: '重说模型' }],
  [
    { longMemoryModels: [{ catalogModelId: '12', minCostPerReply: 0 }, { catalogModelId: 'abc' }, 3] },
    { longMemoryModels: [{ catalogModelId: 12, minCostPerReply: 1, contextWindowTokens: 0, staticMaxRounds: 0 }] },
  ],
])('the prices %j are read as %j', (source, pricing) => {
  expect(parseAiPricing(source)).toMatchObject(pricing)
})
