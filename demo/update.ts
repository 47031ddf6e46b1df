/** Changes what a server keeps. Unlike `Object.assign` it takes only members that are there. */
export const update = <Kept extends object>(kept: Kept, change: Partial<NoInfer<Kept>>): Kept =>
  Object.assign(kept, change)
