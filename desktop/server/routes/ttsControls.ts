/*
 * Reads and changes the read-aloud rules of one platform through addresses that carry everything
 * in the path. A change becomes a partial rule that goes through one shared step: save, broadcast,
 * read the state back, answer. A browser gets a sentence on a plain page, other callers get JSON.
 * The audience route first maps older names to current ones and checks the result against what the
 * platform offers, so a refused name changes nothing.
 */
import type { ReadAloudState } from '#shared/contract/speech.ts';
import { msg } from '#shared/msg.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { own } from '#shared/settings/rules.ts';
import { audiencesOf, isCommon } from '#shared/speechCatalog.ts';
import { inARow } from '#shared/written.ts';
import { isBrowserPage, sendPlainPage } from '../plainPage.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

/**
 * Labels by audience name. They are put through t only when an answer is written, because t
 * arrives with the mount.
 */
const AUDIENCES = new Map([
  ['everyone', msg('Everyone')],
  ['followers', msg('Followers and up')],
  ['subscribers', msg('Subscribers')],
  ['fansClub', msg('Fans Club')],
  ['topGifter', msg('Top Gifters')],
  ['vip', msg('VIPs')],
]);
const NAMES = [...AUDIENCES.keys()];

/** What older keys and links send. */
const OTHER_NAMES = new Map([
  ['subs_mods', 'subscribers'],
  ['mods_only', 'subscribers'],
  ['fans', 'subscribers'],
  ['superFans', 'subscribers'],
  ['subs', 'subscribers'],
  ['sub', 'subscribers'],
  ['fansclub', 'fansClub'],
  ['topgifter', 'topGifter'],
]);

/** Short addresses for Stream Deck keys, hotkeys and links. */
export function mountTtsControlRoutes(
  control: Route,
  { store, hub, t }: Pick<Ground, 'store' | 'hub' | 't'>,
) {
  function stateOf(platform: string): ReadAloudState {
    // The platform comes from the address and may have no rules; it then counts as off, with
    // followers as the audience.
    const rules = own(store.settings.tts, platform) as ReadAloudRules | undefined;
    return { platform, enabled: Boolean(rules?.enabled), audience: rules?.audience || 'followers' };
  }

  // What a handler receives, taken from the toggle route; the other changing routes pass their
  // calls to change under this type.
  type Call = Parameters<Parameters<typeof control<'POST /api/tts/:platform/toggle'>>[1]>[0];

  function change({ params: { platform }, req, res }: Call, rules: Partial<ReadAloudRules>) {
    // A platform that is never read has no rules, and stays off.
    store.updateSettings({ tts: { [platform]: rules } });
    hub.broadcastSettings();
    // Read back from the store instead of from the rules handed in, so the answer tells what was
    // really kept.
    const state = stateOf(platform);
    if (!isBrowserPage(req)) return state;
    const words = {
      platform: platformLabel(platform),
      audience: t(AUDIENCES.get(state.audience) ?? state.audience),
    };
    const sentence = state.enabled
      ? t('{platform} TTS is now on and reads {audience}.', words)
      : t('{platform} TTS is now off and reads {audience}.', words);
    // Nothing is returned, since the page is already the answer.
    sendPlainPage(res, 200, t('Done'), sentence);
  }

  control('POST /api/tts/:platform/state', ({ params }) => stateOf(params.platform));
  control('POST /api/tts/:platform/toggle', call =>
    change(call, { enabled: !stateOf(call.params.platform).enabled }),
  );
  control('POST /api/tts/:platform/enable', call => change(call, { enabled: true }));
  control('POST /api/tts/:platform/disable', call => change(call, { enabled: false }));
  control('POST /api/tts/:platform/cycle', call => {
    const { platform } = call.params;
    const names = audiencesOf(platform);
    // For an audience the platform doesn't list, indexOf gives -1, so next is 0 and the cycle
    // starts at the front. After the last of four, 4 % 4 leads back to 0.
    const next = names.indexOf(stateOf(platform).audience) + 1;
    return change(call, { audience: names[next % names.length] });
  });
  control('POST /api/tts/:platform/audience/:value', call => {
    const { platform, value } = call.params;
    // Lower case is tried first, so SUBS is found as subs. The exact spelling has to follow
    // because the key superFans contains a capital and lower case would miss it. A name found
    // neither way goes on unchanged.
    const audience = OTHER_NAMES.get(value.toLowerCase()) ?? OTHER_NAMES.get(value) ?? value;
    const isThere = isCommon(audience) || audiencesOf(platform).includes(audience);
    if (isThere) return change(call, { audience });
    const isKnown = AUDIENCES.has(audience);
    // For a known audience that this platform lacks, the platform's own list helps; for an unknown
    // name, the answer offers all the names.
    const allowed = isKnown ? audiencesOf(platform) : NAMES;
    if (!isBrowserPage(call.req)) return reply(400, { error: 'invalid audience', allowed });
    const values = { audiences: inARow(allowed), platform: platformLabel(platform) };
    const text = isKnown
      ? t("{platform} doesn't have that audience. Use one of: {audiences}.", values)
      : t("That audience isn't one Sendaro knows. Use one of: {audiences}.", values);
    sendPlainPage(call.res, 400, t('Nothing was changed'), text);
  });
}
