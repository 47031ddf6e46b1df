import { forEdition } from '@/config/forEdition'

export const installationEdition = forEdition(
  {
    /** The engine takes process records as forms. */
    sendsForms: false,
    /** Bills can be looked for by their flow and step. */
    searchesFlows: true,
  },
  {
    imbrel: { sendsForms: true },
    selvorn: { searchesFlows: false },
  },
)
