/**
 * The service's relay posts as the shared bot account, whose own credentials never leave it. The streamer's token
 * shows it that the caller owns the channel.
 */
export function createChatRelay(address: string) {
  const configured = () => /^https?:\/\//i.test(address);

  return {
    configured,
    async post(channel: string | number, userToken: string, text: string) {
      const response = await fetch(`${address.replace(/\/$/, '')}/chat/send`, {
        method: 'POST',
        headers: { 'content-type': 'application/json' },
        body: JSON.stringify({ channel: String(channel), userToken, text }),
      });
      const answer = (await response.json().catch(() => null)) as { error?: string } | null;
      if (!response.ok) throw new Error(answer?.error || `relay ${response.status}`);
    },
  };
}
