/** With their signs. */
export const sentencesOf = (text: string): readonly string[] => text.match(/[^。！？!?\n]+[。！？!?]*/g) ?? []

/** "我们" are the two, unless others are meant: "我们公司". */
const SIDES = /我们(?!公司|单位|部门|学校|宿舍|老师|老板|领导|经理|同事|班|组|店|家)|[我你]/g
const OTHER_SIDE: Readonly<Record<string, string>> = { 我: '你', 你: '我' }

/** As the other one of the two would say it. */
export const swapSides = (text: string): string => text.replace(SIDES, (side) => OTHER_SIDE[side] ?? side)
