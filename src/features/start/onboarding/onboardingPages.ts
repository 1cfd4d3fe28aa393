export interface OnboardingPage {
  readonly picture: string
  readonly label: string
  readonly title: string
  readonly body: string
}

export const onboardingPages: readonly OnboardingPage[] = [
  {
    picture: 'assets/images/onboarding/onboarding-1.jpg',
    label: '壹 · 遇见',
    title: '遇见万千角色',
    body: '古风侠客、星际舰长、街角的咖啡店长……\n每一位都带着自己的故事，等你推门进来。',
  },
  {
    picture: 'assets/images/onboarding/onboarding-2.jpg',
    label: '贰 · 陪伴',
    title: '你说过的话，TA 都记得',
    body: '永久记忆与长记忆，\n陪伴得越久，越懂你。',
  },
  {
    picture: 'assets/images/onboarding/onboarding-3.jpg',
    label: '叁 · 创作',
    title: '写下属于你的角色',
    body: '把脑海里的 TA 带进澜汀，\n让更多人遇见你的故事。',
  },
]
