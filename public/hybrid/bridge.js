/*
 * For web pages that the app shows in a frame. Include this file by one line, from the app's own address:
 *
 *   <script src="https://app.example/hybrid/bridge.js"></script>
 *
 * Then ask the app with `appBridge.postMessage(…)`. It answers by calling a function of your page with one text.
 *
 *   { cmd: 'upload', key: 2 }                      one photo: setImg2('{"url":"data:…","imgData":…,"key":2}')
 *   { cmd: 'upload', data: { key: 2 } }            inspections: setImg('{"url":"data:…","localUrl":…,"key":2}')
 *   { cmd: 'getPosition' }                         inspections: setPosition('{"longitude":…,"latitude":…}')
 *   { cmd: 'inspectData', data: { subtaskId, submitResults } }
 *                                                  kept, then sent: monitorSubmit(true)
 *   { cmd: 'back' }                                leaves your page
 *   1                                              engineering and inspection lists: to the workbench
 */
;(() => {
  const answers = /^(setImg.*|setPosition|monitorSubmit|requestData)$/

  addEventListener('message', ({ source, data }) => {
    if (source !== parent || typeof data?.call !== 'string' || !answers.test(data.call)) return
    window[data.call]?.(data.argument)
  })

  // Only the window around this page hears it, and the app checks in turn who speaks.
  window.appBridge = { postMessage: (message) => parent.postMessage([message], '*') }
})()
