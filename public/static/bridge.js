// For web pages that the app shows in a frame: include this file, post messages to the app with
// `appBridge.postMessage({ cmd: 'upload', key: 1 })`, and define the functions that it answers by.
;(() => {
  const answers = /^(setImg\w*|setPosition|monitorSubmit)$/

  addEventListener('message', ({ source, data }) => {
    if (source !== parent || typeof data?.call !== 'string' || !answers.test(data.call)) return
    window[data.call]?.(data.argument)
  })

  // Only the window around this page hears it, and the app checks in turn who speaks.
  window.appBridge = { postMessage: (message) => parent.postMessage([message], '*') }
})()
