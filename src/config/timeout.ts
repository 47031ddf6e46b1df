/** How long a request, an upload or a download may take, in milliseconds. */
export const NETWORK_TIMEOUT = 60_000
