import * as api from '@/api/census'
import type { Wires } from '../wire'

export default { downloadSurvey: api.downloadSurvey } satisfies Wires<typeof api>
