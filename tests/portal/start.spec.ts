import { expect, test } from '../fixtures'
import { goOffline, signIn } from '../steps'

test.use({ serviceWorkers: 'allow' })

test('without a network the installed app starts, and outside pages stay outside', async ({
  page,
}) => {
  await signIn(page)
  await goOffline(page)

  await page.goto('/?edition=halvenoreg')
  const workbench = page.getByRole('button', { name: '工作台' })
  await workbench.click()
  await expect(workbench).toHaveAttribute('aria-current', 'page')

  await expect(page.goto('/platform/a-page-of-a-server?id=1')).rejects.toThrow()
})
