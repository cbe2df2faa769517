/*
 * Sends made-up messages through real webhook triggers to a local web server, and checks what is
 * asked of it and what is reported. `make` joins one event to one webhook and collects the report
 * lines in `lines`. Requests finish later than `tell` returns, so the tests poll for their
 * results.
 */
import { expect, test } from 'vitest';
import type { Settings } from '#shared/settings/index.ts';
import { line, passed } from '../../../test/hub.ts';
import { startWebTarget } from '../../../test/webTarget.ts';
import { createWebhookTriggers, madeUpGift } from './index.ts';

const web = startWebTarget();

type Saved = Settings['triggers'];
/** One event with one webhook. */
function make(trigger: Partial<Saved['events'][number]>, webhook: Partial<Saved['actions'][number]> = {}) {
  const lines: string[] = [];
  const triggers = createWebhookTriggers({
    settings: {
      triggers: {
        enabled: true,
        actions: [
          {
            id: 'w',
            name: 'Lamp',
            enabled: true,
            method: 'GET',
            url: `${web.address}/on`,
            body: '',
            ...webhook,
          },
        ],
        events: [
          {
            id: 'e',
            active: true,
            user: 'any',
            trigger: 'any_chat',
            params: {},
            actionIds: ['w'],
            ...trigger,
          },
        ],
      },
    } as unknown as Settings,
    // Hands each webhook back as it is, so that no stored keys are needed.
    withKeys: webhook => webhook,
  });
  return {
    triggers,
    lines,
    tell: (message: object) => triggers.processMessage(message as never, text => lines.push(text)),
  };
}

// Each row holds what differs from the trigger in `make`, a message, and whether the webhook is
// called. 60 coins reach the minimum of 50 on TikTok, yet the same gift from Twitch doesn't count.
// A value of "5x" reaches a minimum of 5, "4x" doesn't.
test.each([
  [
    { trigger: 'tiktok_gift_min', params: { minCoins: 50 } },
    passed('gift', { platform: 'tiktok', coins: 60 }),
    true,
  ],
  [
    { trigger: 'tiktok_gift_min', params: { minCoins: 50 } },
    passed('gift', { platform: 'twitch', coins: 60 }),
    false,
  ],
  [{ trigger: 'twitch_gift', params: { minCount: 5 } }, passed('gift', { value: '5x' }), true],
  [{ trigger: 'twitch_gift', params: { minCount: 5 } }, passed('gift', { value: '4x' }), false],
  [{ trigger: 'kick_sub' }, passed('gift', { platform: 'kick' }), true],
  [{ user: '@ALICE' }, line({ user: 'Alice' }), true],
  [{ user: 'bob' }, line({ user: 'Alice' }), false],
  [{}, line({ text: '' }), false],
  [{ active: false }, line(), false],
])('%j answers %j: %s', async (trigger, message, fires) => {
  const { lines, tell } = make(trigger);
  tell(message);
  // Told twice on purpose: the one line expected below shows that a repeated message calls the
  // webhook once.
  tell(message);
  if (fires) await expect.poll(() => lines).toEqual([`[triggers] Lamp → GET ${web.address} (204)`]);
  else expect(lines).toEqual([]);
});

test('a viewer changes nothing but the values', async () => {
  // Values are percent-encoded in the body as well as in the address. The quote in `x&y"` becomes
  // `%22` and so can't end the JSON string, and the placeholder that nobody knows leaves nothing
  // behind.
  const mine = make(
    {},
    { method: 'POST', url: `${web.address}/say?u={nickname}&m={text}{unknown}`, body: '{"m":"{text}"}' },
  );
  mine.tell(line({ user: 'a b', text: 'x&y"' }));
  await expect.poll(() => web.asked).toEqual(['POST /say?u=a%20b&m=x%26y%22 {"m":"x%26y%22"}']);
  // A placeholder in place of the host is refused, even when the text would make a valid address,
  // so viewers can't choose which machine is called.
  const theirs = make({}, { url: 'http://{text}/' });
  theirs.tell(line({ text: '127.0.0.1' }));
  await expect.poll(() => theirs.lines).toEqual(['[triggers] bad URL for action Lamp: it names no website']);
});

test('a report names what a gift would call, and calls nothing', () => {
  // The webhook is switched off, and the report must still name it, with `enabled: false`. The
  // minimum itself counts: 50 coins match, 49 don't.
  const { triggers } = make({ trigger: 'tiktok_gift_min', params: { minCoins: 50 } }, { enabled: false });
  const report = (coins: number) => triggers.report(madeUpGift({ coins })).matched;
  expect(report(50)).toEqual([
    { eventId: 'e', trigger: 'tiktok_gift_min', actions: [{ name: 'Lamp', enabled: false }] },
  ]);
  expect(report(49)).toEqual([]);
  expect(web.asked).toEqual([]);
});
