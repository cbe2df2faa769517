/*
 * Takes one page into rest and out again and checks in which pieces its frames arrive: chat is
 * held back as one list, the alert overtakes it, and waking hands over the list before anything
 * newer.
 */
import { expect, it } from 'vitest';
import { line, hubForTest as start } from '../../test/hub.ts';

it('sends a page that nobody sees its frames together, and what is urgent at once', async () => {
  const { hub, openPage } = await start();
  const page = await openPage();
  const messages: string[] = [];
  page.socket.on('message', data => messages.push(String(data)));
  const tell = async (rests: boolean) => {
    page.socket.send(JSON.stringify({ type: 'pageRests', rests }));
    // The hub reads in order, so its pong proves that it has read the message sent before.
    await new Promise(resolve => {
      page.socket.once('pong', resolve);
      page.socket.ping();
    });
  };
  const typesOf = (text: string) => [JSON.parse(text)].flat().map(({ type }) => type);

  await tell(true);
  for (const text of ['1', '2']) hub.onChat(line({ text }));
  hub.broadcast('relayAlert', { text: 'The stream dropped', tone: 'error' });
  await expect.poll(() => messages.map(typesOf)).toEqual([['relayAlert']]);
  await tell(false);
  hub.onChat(line({ text: '3' }));
  await expect.poll(() => messages.map(typesOf)).toEqual([['relayAlert'], ['chat', 'chat'], ['chat']]);
});
