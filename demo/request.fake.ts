/** What a browser sends requests with, as far as the app uses it: Node has only `fetch`. */
export function requestsTo(origin: string) {
  return class {
    status = 0
    response: ArrayBuffer | undefined
    responseText = ''
    responseType = ''
    upload = {}
    /**
     * Empty handlers let `send` run even when the app sets only some of them.
     */
    onload = () => {}
    onloadend = () => {}
    onerror = () => {}
    private url = ''
    private readonly request = { method: '', headers: {} as Record<string, string> }
    private headers = ''

    open(method: string, url: string) {
      this.request.method = method
      // Only addresses that contain the localhost prefix move to `origin`; others are fetched as
      // given.
      this.url = url.replace('http://localhost/', `${origin}/`)
    }

    setRequestHeader(name: string, value: string) {
      this.request.headers[name] = value
    }

    getAllResponseHeaders = () => this.headers

    send(body?: BodyInit) {
      // The handlers are read at this moment, so they must be set before `send`. An answer with an
      // HTTP error status still reaches `onload`; `onerror` hears only of a failed exchange.
      this.exchange(body).then(this.onload, this.onerror).finally(this.onloadend)
    }

    private async exchange(body?: BodyInit) {
      const answer = await fetch(this.url, { ...this.request, body })
      this.status = answer.status
      this.headers = [...answer.headers].map(([name, value]) => `${name}: ${value}`).join('\r\n')
      // A body can be read only once, so `responseType` must be set before the answer arrives.
      if (this.responseType === 'arraybuffer') this.response = await answer.arrayBuffer()
      else this.responseText = await answer.text()
    }
  }
}
