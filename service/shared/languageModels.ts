/** The sample language models and their prices. */
/** All chats with this agent are billed by tokens. */
export const TOKEN_BILLED_AGENT = '渡鸦七号'

export const MODELS = [
  { id: '1', name: '潮汐', provider: '均衡', cost_per_msg: 2, serviceStatus: 'SMOOTH', responseRate: 99 },
  { id: '2', name: '萤火', provider: '轻快', cost_per_msg: 1, serviceStatus: 'SMOOTH', responseRate: 100 },
  {
    id: '4',
    name: '深海',
    provider: '长文',
    cost_per_msg: 6,
    serviceStatus: 'BUSY',
    chatPassCovered: false,
    longMemorySupported: true,
    inputPricePer1m: 1500,
    outputPricePer1m: 6000,
    responseRate: 91,
  },
  {
    id: '5',
    name: '远航',
    provider: '长记忆',
    billingMode: 'TOKEN',
    chatPassCovered: false,
    longMemorySupported: true,
    inputPricePer1m: 900,
    outputPricePer1m: 3600,
    serviceStatus: 'SMOOTH',
    responseRate: 98,
  },
  { id: '6', name: '星图', provider: '内测', cost_per_msg: 3, accessScope: 'EXCLUSIVE', hasAccess: false },
  { id: '7', name: '旧灯塔', provider: '停用', cost_per_msg: 1, serviceStatus: 'UNAVAILABLE' },
]

export const PRICING = {
  generationCost: 1,
  generationOriginalCost: 2,
  generationDiscountEnabled: true,
  thinkingMultiplier: 2,
  ttsBaseCost: 1,
  ttsBillingUnitCharacters: 50,
  imageGenerationCost: 20,
  /** For replies in the simulated phone: the price of a reply from one agent, and of each reply in a group. */
  simSingleTurnCost: 2,
  simGroupReplyCost: 1,
  longMemoryMinRounds: 25,
  longMemoryMaxRounds: 100,
  longMemoryDefaultRounds: 50,
  longMemoryModels: [
    { catalogModelId: 4, minCostPerReply: 6, contextWindowTokens: 128_000, staticMaxRounds: 100 },
    { catalogModelId: 5, minCostPerReply: 3, contextWindowTokens: 256_000, staticMaxRounds: 100 },
  ],
}

/** The agent that is billed by tokens only works with models that have a price for them. */
export const canAnswer = (agentName: string | undefined, modelId: unknown): boolean =>
  agentName !== TOKEN_BILLED_AGENT ||
  MODELS.some(({ id, inputPricePer1m }) => id === String(modelId) && inputPricePer1m)

/** The price of turning a text into speech: a base price, plus 1 for each full unit of characters. */
export const speechPrice = (text: string): number =>
  PRICING.ttsBaseCost + Math.floor([...text.trim()].length / PRICING.ttsBillingUnitCharacters)
