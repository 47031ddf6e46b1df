/*
 * Stands between a browser and a local server as a slow proxy. Each connection gets its own socket
 * to the server and a queue of answers, and one clock sends packets from the queues in turn, at a
 * rate shared by them all. The caller has to close it, or the clock keeps running.
 */
import { connect, createServer, type AddressInfo, type Socket } from 'node:net'

/** Out in the field. */
export const BYTES_PER_SECOND = 50_000
const ROUND_TRIP = 300
const PACKET = 1400

/** A phone's line to a server: answers take a while to come, and all connections share its bytes. */
export async function slowLine(server: string) {
  const { port } = new URL(server)
  const queues: { phone: Socket; source: Socket; waiting: Buffer[]; ended: boolean }[] = []
  const line = createServer((phone) => {
    const source = connect(Number(port), 'localhost')
    const queue = { phone, source, waiting: [] as Buffer[], ended: false }
    queues.push(queue)
    // Only questions are delayed, so the wait counts once for each exchange.
    phone.on('data', (question) => setTimeout(() => source.write(question), ROUND_TRIP))
    phone.on('close', () => source.destroy()).on('error', () => source.destroy())
    source.on('error', () => phone.destroy())
    source.on('end', () => (queue.ended = true))
    source.on('data', (answer) => {
      queue.waiting.push(answer)
      source.pause() // until the line has room again
    })
  })

  let carried = 0
  let last = performance.now()
  let room = 0
  const clock = setInterval(() => {
    const now = performance.now()
    // Unused room is dropped, while debt is carried over. A tick of 5 ms gives 250 bytes; a packet
    // of 1,400 then leaves -1,150, and nothing is sent for the next 23 ms.
    room = Math.min(room, 0) + ((now - last) / 1000) * BYTES_PER_SECOND
    last = now
    // The phone's side ends only when the queue is empty, or the last bytes would be lost.
    for (const { phone, waiting, ended } of queues) if (ended && !waiting.length) phone.end()
    while (room > 0) {
      const queue = queues.find(({ waiting }) => waiting.length)
      if (!queue) return
      queues.push(...queues.splice(queues.indexOf(queue), 1)) // the others' turn
      const [next] = queue.waiting
      const packet = next.subarray(0, PACKET)
      queue.phone.write(packet)
      if (packet.length < next.length) queue.waiting[0] = next.subarray(PACKET)
      else queue.waiting.shift()
      if (!queue.waiting.length) queue.source.resume()
      carried += packet.length
      room -= packet.length
    }
  }, 5)

  await new Promise<void>((ready) => line.listen(0, 'localhost', ready))
  return {
    address: `http://localhost:${(line.address() as AddressInfo).port}/`,
    carried: () => carried,
    close() {
      clearInterval(clock)
      line.close()
    },
  }
}
