import { expect, onTestFinished, test, vi } from 'vitest';
import type { ChatMessage, ConnectionStatus } from '#shared/records.ts';
import { startTwitch } from '../../test/services/twitch.ts';
import { createAnonymousTwitchChat } from './anonymousTwitchChat.ts';

test('anybody’s chat can be read, and the reader comes back by itself', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const twitch = await startTwitch();
  onTestFinished(twitch.stop);
  const chat: ChatMessage[] = [];
  const statuses: ConnectionStatus[] = [];
  const states = () => statuses.map(({ state }) => state).join(' ');
  const reader = createAnonymousTwitchChat({
    addresses: twitch.services,
    onWake: () => () => {},
    times: { reconnectMs: 20, reconnectMaxMs: 100 },
  });
  onTestFinished(reader.disconnect);
  const connect = (channel: string) =>
    reader.connect(
      channel,
      line => chat.push(line),
      status => statuses.push(status),
    );
  connect('streamer');
  // The same channel again returns early, so the statuses show one connection and the server one
  // member.
  connect('streamer');
  await expect.poll(states).toBe('connecting connected');
  await expect.poll(() => twitch.irc.members.size).toBe(1);

  twitch.irc.say('Ann', 'hi', 'badges=vip/1;mod=0;custom-reward-id=w1');
  twitch.irc.say('Bob', '\u0001ACTION waves\u0001', 'badges=;mod=1');
  twitch.irc.say('Lea', 'hush', 'badges=lead_moderator/1;mod=0', 'Neighbour');
  twitch.irc.note('viewermilestone', 'Cleo', 'good evening');
  // This notice carries no words, so its params hold nothing behind the channel and Dan is missing
  // from the expected lines.
  twitch.irc.note('raid', 'Dan');
  twitch.irc.say('Eve', 'last');
  await expect.poll(() => chat.at(-1)?.text).toBe('last');
  expect(chat).toMatchObject([
    { user: 'Ann', text: 'hi', role: 'vip', isRedemptionEcho: true },
    { user: 'Bob', text: 'waves', role: 'mod', rewardId: '' },
    { user: 'Lea', role: 'mod', sourceChannelId: twitch.state.userOf('Neighbour').id },
    { user: 'Cleo', text: 'good evening' },
    { user: 'Eve' },
  ]);
  expect(chat[0]).not.toHaveProperty('sourceChannelId');

  // Cuts the connection from the server's side; the 20 ms base delay keeps the retry short.
  for (const socket of twitch.sockets) socket.terminate();
  await expect.poll(states).toBe('connecting connected disconnected reconnecting connecting connected');
  connect('');
  // No poll is needed: connect('') reports idle before it returns.
  expect(states()).toMatch(/idle$/);
  await expect.poll(() => twitch.sockets.size).toBe(0);
});
