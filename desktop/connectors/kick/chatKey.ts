import type { ChatKey, KickSite } from './site.ts';

/** Public: Kick's own website sends it to everyone. */
const USUAL: ChatKey = { key: '32cbd69e4b950bf97679', cluster: 'us2' };

/** The key of Kick's chat, which Kick can change at any time. Asking anew never fails: the last one stays. */
export function createChatKey({ fetchChatKey }: Pick<KickSite, 'fetchChatKey'>) {
  let known = USUAL;

  return {
    get: () => known,
    async renew(channelId: string) {
      try {
        const fresh = await fetchChatKey(channelId);
        if (!fresh) throw new Error('Kick named none');
        if (fresh.key !== known.key || fresh.cluster !== known.cluster)
          console.log(`[kick] chat has a new key, on ${fresh.cluster}`);
        known = fresh;
      } catch (error) {
        console.warn('[kick] asking for the chat key failed:', (error as Error).message);
      }
    },
  };
}
export type KnownKey = ReturnType<typeof createChatKey>;
