/** `key` is the code of the gift and the name of its picture. */
export const GIFTS = [
  { key: 'heart-candy', name: '心跳糖果', price: 10, thanks: '（把糖含在嘴里，半天没说话）……甜得有点过分。' },
  { key: 'wish-bottle', name: '许愿瓶', price: 30, thanks: '我替你许了一个。说出来就不灵了。' },
  { key: 'strawberry-cake', name: '草莓蛋糕', price: 66, thanks: '（切了一大块推到你面前）一个人吃太多了，陪我。' },
  { key: 'moon-bouquet', name: '月光花束', price: 99, thanks: '（一连换了三个花瓶才满意）它会开很久的。' },
  { key: 'moon-music-box', name: '月亮音乐盒', price: 188, thanks: '这首曲子我记住了。以后哼给你听。' },
  { key: 'starlight-crown', name: '星光王冠', price: 520, thanks: '（戴上又摘下来，耳朵红了）……太隆重了，你先笑完。' },
] as const

export type GiftKind = (typeof GIFTS)[number]
