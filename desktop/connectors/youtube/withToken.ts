export type GetAccessToken = (options?: { forceRefresh: boolean }) => Promise<string | null>;

/** Asks with a working key. One that was taken back before its time is renewed, and the question asked once more. */
export async function withToken<T>(
  getAccessToken: GetAccessToken,
  ask: (token: string) => Promise<T>,
  missing = 'no access token',
): Promise<T> {
  async function attempt(options?: { forceRefresh: boolean }) {
    const token = await getAccessToken(options);
    if (!token) throw new Error(missing);
    return ask(token);
  }
  return attempt().catch(error => {
    if (error.status !== 401) throw error;
    return attempt({ forceRefresh: true });
  });
}
