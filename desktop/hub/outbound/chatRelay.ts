import { own } from '#shared/settings/rules.ts';
import { askOutside } from '../../lib/outside.ts';

/**
 * The service's relay posts as the shared bot account, whose own credentials never leave it. The streamer's token
 * shows it that the caller owns the channel.
 */
export const createChatRelay = (address: string) => ({
  configured: () => address !== '',
  async post(channel: string | number, userToken: string, text: string) {
    const { ok, status, body } = await askOutside(`${address}/chat/send`, {
      method: 'POST',
      json: { channel: String(channel), userToken, text },
    });
    if (!ok) throw new Error(String(own(body, 'error') || `relay ${status}`));
  },
});
