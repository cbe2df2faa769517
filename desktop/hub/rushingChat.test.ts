/*
 * Checks how bursts of chat reach the hub's clients: into which pieces they are cut, and that the
 * order holds against other frames and against a page that goes to rest.
 */
import { once } from 'node:events';
import { expect, it } from 'vitest';
import { line, hubForTest as start } from '../../test/hub.ts';

it('sends its pages what rushes by in few pieces, in its order, and other programs each line by itself', async () => {
  const { hub, openPage } = await start();
  const page = await openPage('obs=1', {}, 'chat,clear', 'settings=edits');
  const tool = await openPage(null);
  const pieces: string[] = [];
  page.socket.on('message', data => {
    const frames = [JSON.parse(String(data))].flat();
    pieces.push(frames.map(({ type, message }) => message?.text ?? type).join(' '));
  });

  for (const text of ['1', '2', '3']) hub.onChat(line({ text }));
  await expect.poll(() => pieces).toEqual(['1', '2 3']);
  for (const text of ['4', '5']) hub.onChat(line({ text }));
  hub.broadcast('clear', {});
  hub.onChat(line({ text: '6' }));
  // Joined, since the cuts depend on when the running pause ends; the order doesn't.
  await expect.poll(() => pieces.join(' ')).toBe('1 2 3 4 5 clear 6');
  await tool.got('chat', 6);
});

it('lets no line overtake another where the page is hidden meanwhile', async () => {
  const { hub, openPage } = await start();
  const page = await openPage('obs=1', {}, 'chat', 'settings=edits');
  const texts: string[] = [];
  page.socket.on('message', data => {
    texts.push(...[JSON.parse(String(data))].flat().map(({ message }) => message.text));
  });
  async function hide(rests: boolean) {
    page.socket.send(JSON.stringify({ type: 'pageRests', rests }));
    page.socket.ping();
    await once(page.socket, 'pong');
  }

  for (const text of ['1', '2']) hub.onChat(line({ text }));
  await hide(true);
  hub.onChat(line({ text: '3' }));
  await hide(false);
  await expect.poll(() => texts).toEqual(['1', '2', '3']);
});
