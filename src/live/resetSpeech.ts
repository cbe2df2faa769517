import type { Settings } from '#shared/settings/index.ts';

type Speech = Settings['nativeTts'];
type Engine = Speech['engines'][string];

const isSet = (value: unknown) => value !== '' && value !== null && value !== undefined;

/** An engine that the streamer has keys for keeps them, and stays on. */
function resetEngine(defaults: Engine, current: Engine = {}): Engine {
  const { enabled: _, region, ...keys } = current;
  const own = Object.fromEntries(Object.entries(keys).filter(([, value]) => isSet(value)));
  const hasOwn = Object.keys(own).length > 0;
  return { ...defaults, ...own, ...(isSet(region) && { region }), ...(hasOwn && { enabled: true }) };
}

/** The speech settings as they came with the app, but with all that the streamer and their viewers made themselves. */
export function resetSpeech(current: Speech, defaults: Speech): Speech {
  const {
    aliases,
    ignoredAliasIds,
    userVoices,
    lockedVoices,
    defaultAliasId,
    highlightAliasId,
    voiceGate,
    users,
  } = current;
  const engines = Object.entries(defaults.engines).map(
    ([id, engine]) => [id, resetEngine(engine, current.engines[id])] as const,
  );
  return {
    ...defaults,
    aliases,
    ignoredAliasIds,
    userVoices,
    lockedVoices,
    defaultAliasId,
    highlightAliasId,
    engines: Object.fromEntries(engines),
    voiceGate: { ...defaults.voiceGate, mutedUsers: voiceGate.mutedUsers },
    users: { ...defaults.users, allowList: users.allowList, denyList: users.denyList },
  };
}
