import type { Handler } from '../../src/api/bills'
import { staff } from '../staff'

/** Those who work on bills: the staff that can sign in, and their colleagues. */
export const people = [
  ...staff()
    .filter(({ locked }) => !locked)
    .map(({ userno, name, deptName }) => person(userno, name, deptName)),
  person('1006', '刘大勇', '表务安装队'),
  person('1007', '孙海涛', '表务安装队'),
  person('1011', '韩月', '营业厅'),
  person('1012', '周砚秋', '设计室'),
  person('1013', '温若谷', '管网维修与应急抢险班'),
]

function person(工号: string, 用户名: string, 部门名称: string) {
  return { 工号, 用户名, 部门名称 } satisfies Handler
}

export const nameOf = (userno: string) =>
  people.find(({ 工号 }) => 工号 === userno)?.用户名 ?? userno

/** Whoever has had a bill leaves it to the next in the list. */
export function colleagueOf(userno: string): string {
  const place = people.findIndex(({ 工号 }) => 工号 === userno)
  return people[(place + 1) % people.length].工号
}
