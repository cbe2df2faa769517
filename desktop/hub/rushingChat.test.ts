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
  await expect.poll(() => pieces.join(' ')).toBe('1 2 3 4 5 clear 6');
  await tool.got('chat', 6);
});
