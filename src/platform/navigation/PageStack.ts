import { defineComponent, h, provide, shallowRef } from 'vue'
import type { PropType } from 'vue'
import { pageKey } from './page'
import type { Page } from './page'

/** Every page that is alive. */
export const livePages = shallowRef<Page[]>([])
/** The one on the screen. */
export const topPage = shallowRef<Page>()

const PageHost = defineComponent({
  props: { page: { type: Object as PropType<Page>, required: true } },
  setup({ page }) {
    provide(pageKey, page)
    return () => h(page.component)
  },
})

/** Keeps each living page in an element of its own, so that it also keeps its scroll and inputs. */
export const PageStack = defineComponent(
  () => () =>
    livePages.value.map((page) =>
      h('div', { class: 'page', key: page.id, hidden: page !== topPage.value }, [
        h(PageHost, { page }),
      ]),
    ),
)
