/** What receives the sample form: journeys look into it and let it refuse. */
export const server = {
  takesPhotos: true,
  received: [] as object[],
  async photo({ path }: { path: string }) {
    return server.takesPhotos ? { name: path.split('/').at(-1)! } : undefined
  },
  async form(answers: object) {
    server.received.push(answers)
    return '提交成功'
  },
}
