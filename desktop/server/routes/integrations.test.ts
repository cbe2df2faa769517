import { afterAll, beforeAll, expect, test } from 'vitest';
import { SECRET_MASK } from '#shared/secretMask.ts';
import type { ActionStep } from '#shared/settings/actions.ts';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { DISCORD_LINK, type DiscordStandIn, startDiscord } from '../../../test/services/discord.ts';
import { type HueStandIn, startHue } from '../../../test/services/hue.ts';
import { startVrchat, type VrchatStandIn } from '../../../test/services/vrchat.ts';

let hue: HueStandIn;
let discord: DiscordStandIn;
let vrchat: VrchatStandIn;
let app: RunningServer;

beforeAll(async () => {
  [hue, discord, vrchat] = await Promise.all([startHue(), startDiscord(), startVrchat()]);
  app = await startServer({ services: { ...hue.services, ...discord.services, ...vrchat.services } });
});
afterAll(async () => {
  await app.end();
  await Promise.all([hue.stop(), discord.stop(), vrchat.stop()]);
});

/** Runs this one step as an action, and answers what it had to say. */
async function run(type: string, fields: Partial<ActionStep> = {}) {
  // Replaces the list of actions with this one, while other settings under actions, such as saved
  // Discord webhooks, stay for later steps.
  await app.request('POST /api/settings', {
    actions: { items: [{ id: 'a', name: 'A', triggers: [], events: [{ id: 's', type, ...fields }] }] },
  });
  // Emptied first, so that the one entry awaited below can only come from this run.
  await app.request('DELETE /api/actions/history');
  await app.request('POST /api/actions/run/:id', {}, '/api/actions/run/a');
  const history = async () => (await app.request('GET /api/actions/history')).history;
  // Polls, so the helper doesn't depend on the entry being there the moment the run request
  // returns.
  await expect.poll(history).toHaveLength(1);
  return (await history())[0]!.steps[0]!.text;
}

test('Hue: pairs with the bridge at the press of its button, and sets its lights', async () => {
  expect(await run('hue_light')).toBe('hue error: Hue not paired');
  const { bridges } = await app.request('GET /api/hue/discover');
  expect(bridges).toEqual([hue.host]);
  // The spaces around the address are deliberate: the status further down must show it without
  // them.
  const pair = () => app.request('POST /api/hue/pair', { bridgeIp: ` ${hue.host} ` });
  expect(await pair()).toEqual({
    error: 'Press the link button on the Hue bridge, then try again within 30s.',
  });
  hue.state.buttonPressed = true;
  expect(await pair()).toEqual({ ok: true });
  expect(await app.request('GET /api/hue/status')).toEqual({ ok: true, paired: true, bridgeIp: hue.host });
  expect((await app.request('GET /api/hue/lights')).lights[0]).toEqual({
    id: '1',
    name: 'Desk',
    on: false,
    reachable: true,
  });

  // Values arrive as text and in any case: 'ALL' and 'TRUE' must work like 'all' and true. A
  // brightness of 50 is a percentage, which becomes 127 on the bridge's scale up to 254.
  expect(await run('hue_light', { lightId: 'ALL', on: 'TRUE', brightness: '50', color: '#0000ff' })).toBe(
    'hue light ALL set',
  );
  expect(await run('hue_light', { lightId: '9', on: 'true' })).toMatch(/^hue error: resource, \/lights\/9/);
  // This id gets the app's own words, unlike '9' above, whose error carries the bridge's resource
  // path.
  expect(await run('hue_light', { lightId: '..', on: 'true' })).toBe('hue error: there is no light ".."');
  await app.request('POST /api/hue/test', { lightId: '1' });
  // Exactly two changes: the runs with '9' and '..' left no trace, and the test button only makes
  // the light flash, without touching its colour or brightness.
  expect(hue.state.changes).toEqual([
    ['all', { on: true, bri: 127, xy: expect.any(Array), transitiontime: 4 }],
    ['1', { alert: 'select' }],
  ]);

  // The bridge now knows a different key than the one the app saved, which has to read as not
  // being paired.
  hue.state.key = 'another';
  expect(await app.request('GET /api/hue/lights')).toEqual({ error: 'Hue not paired' });
  // With no lightId the step goes to the group of all lights. A 404 there is reported as a bridge
  // that has moved, not as a light that is missing.
  hue.trouble('/api/SECRET-hue/groups/0/action', { status: 404 });
  expect(await run('hue_light', { on: 'true' })).toMatch(/isn't at its old address/);
  await app.request('POST /api/hue/unpair');
  expect(await app.request('GET /api/hue/status')).toEqual({ ok: true, paired: false, bridgeIp: '' });
});

test('Discord: posts to a saved or a typed link, and says plainly what went wrong', async () => {
  const { state } = discord;
  const check = (body: object) => app.request('POST /api/discord/test', body);
  expect(await check({})).toEqual({ ok: false, error: 'Paste the webhook link first' });
  // An address with the right path but the wrong host is refused before anything is posted.
  expect(await check({ url: `${discord.address}/api/webhooks/1/a` })).toEqual({
    ok: false,
    error: "This isn't a Discord webhook link",
  });
  expect(await run('discord_webhook', { content: 'hi' })).toBe(
    'discord error: no discord webhook configured',
  );
  await app.request('POST /api/settings', {
    actions: { discord: { webhooks: [{ id: 'w', name: 'News', url: `${DISCORD_LINK} ` }] } },
  });
  // The mask is what a page holds in place of a saved link, so the link has to be found by its id.
  // The saved one ends in a space, which must not matter either.
  expect(await check({ webhookId: 'w', url: SECRET_MASK })).toEqual({ ok: true });

  // A deleted webhook must fail and not fall back to the one that is still saved, since a message
  // for moderators could land in a public channel. The count below shows that only the earlier
  // check was posted.
  expect(await run('discord_webhook', { webhookId: 'deleted', content: 'for mods' })).toMatch(
    /^discord error: .+ deleted/,
  );
  expect(state.posts).toHaveLength(1);

  // Two refusals for posting too fast are overcome by trying again, so the step still ends well.
  // With three, further down, the sender gives up and names the wait.
  state.tooFast = 2;
  expect(await run('discord_webhook', { webhookId: 'w', content: `{user} ${'a'.repeat(2500)}` })).toBe(
    'discord ok',
  );
  // No webhook is named here, yet the saved one is used.
  expect(await run('discord_embed', { title: 'Live "now"', color: '#8b5cf6', imageUrl: '' })).toBe(
    'discord embed "Live "now""',
  );
  const [, post, embed] = state.posts as { content: string; embeds: object[]; allowed_mentions: object }[];
  // '{user} ' becomes 'TestUser ', 9 characters, so the text would be 2509 long. It is cut to
  // 2000, Discord's limit for a message.
  expect([post!.content.length, post!.content.slice(0, 10)]).toEqual([2000, 'TestUser a']);
  expect(post!.allowed_mentions).toEqual({ parse: ['users', 'roles'] });
  // The colour goes out as a number, and the empty imageUrl adds no image.
  expect(embed!.embeds).toEqual([
    { title: 'Live "now"', description: '', color: 0x8b5cf6, timestamp: expect.any(String) },
  ]);

  state.tooFast = 3;
  expect(await check({ webhookId: 'w' })).toMatchObject({
    error: expect.stringMatching(/again in 1 seconds$/),
  });
  state.isForum = true;
  expect(await check({ webhookId: 'w' })).toMatchObject({
    error: expect.stringMatching(/^Discord refused the message \(400\): Webhooks posted to forum channels/),
  });
  state.deleted = true;
  expect(await check({ webhookId: 'w' })).toMatchObject({ error: expect.stringMatching(/^Discord says/) });
});

test('VRChat: signs in with a code, sets the status, and keeps the session through other saves', async () => {
  const { login, password, user } = vrchat.state;
  const asked = (key: 'POST /api/vrchat/login' | 'GET /api/vrchat/status') => app.request(key);
  expect(await asked('POST /api/vrchat/login')).toEqual({ ok: false, error: 'missing username or password' });
  await app.request('POST /api/settings', { actions: { vrchat: { username: login, password: 'old' } } });
  expect(await asked('POST /api/vrchat/login')).toMatchObject({
    error: expect.stringMatching(/^VRChat didn't take that name and password/),
  });
  // The name has a space in front and the contact address a letter outside ASCII; signing in must
  // cope with both.
  await app.request('POST /api/settings', {
    actions: { vrchat: { username: ` ${login}`, password, contactEmail: 'ann@exämple.com' } },
  });
  // A right password isn't the end: the answer is not ok, but it lists the accepted kinds of code
  // instead of an error.
  expect(await asked('POST /api/vrchat/login')).toEqual({ ok: false, twoFactor: ['totp', 'otp'] });
  const verify = (given: string) => app.request('POST /api/vrchat/2fa', { type: 'TOTP', code: given });
  expect(await verify('000000')).toMatchObject({
    ok: false,
    error: expect.stringMatching(/^VRChat didn't take that code/),
  });
  // The space inside the code and the capitals in 'TOTP' are both accepted.
  expect(await verify('123 456')).toMatchObject({ ok: true, user: { id: user.id } });

  // A page that was open before still knows of nobody.
  const saved = { username: login, password: SECRET_MASK, contactEmail: '', userId: '', displayName: '' };
  // This save carries a masked password and empty identity fields. The status after it must still
  // name Ann, so such a save may not wipe what the sign-in stored.
  await app.request('POST /api/settings', { actions: { vrchat: saved } });
  expect(await asked('GET /api/vrchat/status')).toEqual({
    connected: true,
    displayName: 'Ann',
    userId: user.id,
  });
  // The history repeats the status as it was typed, all 40 characters, while VRChat receives the
  // first 32 and the availability in lower case.
  expect(await run('vrchat_status', { statusDescription: 'a'.repeat(40), availability: 'Busy' })).toBe(
    `vrchat status -> "${'a'.repeat(40)}" [Busy]`,
  );
  expect(user).toMatchObject({ statusDescription: 'a'.repeat(32), status: 'busy' });
  // 'away' isn't taken as an availability and no text is given, so nothing is left to send.
  expect(await app.request('POST /api/vrchat/setStatus', { availability: 'away' })).toEqual({
    ok: true,
    noop: true,
  });

  // The service no longer accepts the session that the app holds. The first call that notices says
  // so, and the status afterwards is simply not logged in.
  vrchat.state.session = 'ended';
  expect(await run('vrchat_status', { statusDescription: '' })).toBe(
    'vrchat error: VRChat session expired: log in again',
  );
  expect(await asked('GET /api/vrchat/status')).toEqual({ connected: false, reason: 'not logged in' });
  // The second factor still holds.
  expect(await asked('POST /api/vrchat/login')).toMatchObject({ ok: true });
  expect(await app.request('POST /api/vrchat/logout')).toEqual({ ok: true });
});
