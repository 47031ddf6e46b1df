import { expect, test } from 'vitest'
import { isAtSite, signSite } from './signSite'

test.each([
  { north: 0.0007, east: 0, inside: true, insideWhenPicked: true },
  { north: 0.0009, east: 0, inside: false, insideWhenPicked: true },
  { north: 0.0006, east: 0.0006, inside: false, insideWhenPicked: true },
  { north: 0, east: 0.005, inside: false, insideWhenPicked: true },
  { north: -0.009, east: 0, inside: false, insideWhenPicked: false },
])('$north° north and $east° east of the site', ({ north, east, inside, insideWhenPicked }) => {
  const fix = { latitude: signSite.latitude + north, longitude: signSite.longitude + east }
  expect([isAtSite(fix), isAtSite(fix, true)]).toEqual([inside, insideWhenPicked])
})
