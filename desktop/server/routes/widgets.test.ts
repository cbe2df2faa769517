import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';

let twitch: Twitch;
let app: RunningServer;
let page: Awaited<ReturnType<RunningServer['openPage']>>;

beforeAll(async () => {
  twitch = await startTwitch();
  // The app is signed in as the very user the Twitch service knows as its own, so the ids match on
  // both sides.
  const { id, login, display_name } = twitch.state.me;
  app = await startServer({
    services: twitch.services,
    prepare: store =>
      store.updateTwitchAuth({
        clientId: 'client',
        tokens: { access_token: 'key' },
        user: { user_id: id, login, display_name },
      }),
  });
  page = await app.openPage();
});
// Taken down in reverse: the page, the app that serves it, then the service the app talks to.
afterAll(async () => {
  page.socket.close();
  await app.end();
  await twitch.stop();
});

test('a poll that the streamer starts on Twitch is followed on stream', async () => {
  const { request } = app;
  const has = (type: string) => twitch.events.subscriptions.some(one => one.type === type);
  // Subscribing goes on after the server has started. A poll begun too early could miss its
  // events, so the test waits until a subscription has reached the service.
  await expect.poll(() => has('channel.prediction.end')).toBe(true);

  const started = await request('POST /api/polls/twitch/start', {
    question: 'Again?',
    options: ['Yes', 'No'],
  });
  expect(started).toMatchObject({ ok: true, poll: { title: 'Again?', failedOn: [] } });
  await page.got('pollUpdate');
  expect(page.of('pollUpdate')[0]).toMatchObject({
    chatPoll: null,
    twitchPoll: { id: started.poll?.id, status: 'active', options: [{ label: 'Yes' }, { label: 'No' }] },
  });
  await request('POST /api/polls/twitch/end', { pollId: started.poll?.id });
  // The count includes the frame from the start, so 2 means that the end has been announced as
  // well.
  await page.got('pollUpdate', 2);
  expect((await request('GET /api/polls')).twitchPoll?.status).toBe('ended');
  // One option is below the least of two, so the prediction is refused.
  expect(await request('POST /api/predictions/start', { question: 'Win?', options: ['Yes'] })).toEqual({
    error: 'predictions need 2-10 outcomes',
  });
});

test('lists are full at some point, and only known settings of a widget are kept', async () => {
  const { request, store } = app;
  // Sent one after another, which fills the list to exactly 50; the request after the loop is the
  // 51st and must fail.
  for (let goal = 0; goal < 50; goal++) await request('POST /api/goals', { title: `Goal ${goal}` });
  expect(await request('POST /api/goals')).toEqual({
    error: 'There is room for 50 goals. Delete one first.',
  });
  await page.got('goalUpdate', 50);
  // The last argument is the real address, with the space of the id "goal 7" encoded. The amount
  // is sent as the text "3" and must arrive as the number 3.
  const adjusted = await request('POST /api/goals/:id/adjust', { by: '3' }, '/api/goals/goal%207/adjust');
  expect(adjusted.goal).toMatchObject({ title: 'Goal 7', current: 3 });
  const gone = { error: 'goal not found' };
  // Every plain object inherits a `constructor`, so a careless lookup by id would find something
  // here.
  expect(await request('DELETE /api/goals/:id', {}, '/api/goals/constructor')).toEqual(gone);

  // `made` is no setting and must be dropped, and the empty `items` must not wipe the 50 goals,
  // which are counted below.
  const look = { enabled: false, overlay: { gap: 5, made: 'up' }, items: [] };
  expect((await request('POST /api/goals/config', look)).goals).toMatchObject({
    enabled: false,
    overlay: { gap: 5 },
  });
  expect(store.settings.goals.overlay).not.toHaveProperty('made');
  expect(store.settings.goals.items).toHaveLength(50);
  // A list in place of the overlay's settings leaves nothing to save, which is an error and not a
  // silent success.
  expect(await request('POST /api/timers/config', { overlay: [] })).toEqual({ error: 'nothing to update' });
  await page.got('settings');
});
