import { searchLetters } from '#shared/searchLetters.ts';
import type { VoiceAlias } from '#shared/settings/nativeTts.ts';
import { membersOf, own, toText } from '#shared/settings/rules.ts';
import { listNamesOf, loginKey, type Named } from '#shared/viewerNames.ts';
import { viewerNamed } from '../../platforms/index.ts';
import type { Settings } from '../../store/index.ts';
import type { EngineOptions, Engines, Sound } from './engines/index.ts';
import { lower } from './typedValues.ts';

export type NativeTts = Settings['nativeTts'];

/** By id, else by name. Of equals the first one. */
export function resolve(aliases: readonly VoiceAlias[], key: string): VoiceAlias | undefined {
  const wanted = lower(key);
  if (!wanted) return undefined;
  return (
    aliases.find(({ id }) => id.toLowerCase() === wanted) ??
    aliases.find(({ name }) => searchLetters(lower(name)) === searchLetters(wanted))
  );
}

export const getDefault = ({ aliases, defaultAliasId }: Pick<NativeTts, 'aliases' | 'defaultAliasId'>) =>
  resolve(aliases, defaultAliasId) ?? aliases[0];

/** Where a viewer's choice is kept. TikTok's usernames have their @ there: nobody's nickname reads so. */
export const voiceKeyOf = ({ platform, user, userName, uniqueId }: Named) =>
  userName || !uniqueId
    ? `${platform}:${loginKey(userName || user)}`
    : viewerNamed(toText(platform), loginKey(uniqueId));

/** The name under which a viewer has a voice. */
export function nameWithVoice({ userVoices, lockedVoices }: NativeTts, sender: Named) {
  // YouTube's viewers have chosen theirs with the @ of their name. Any other one may be called "kick:ann".
  const shown = lower(sender.user);
  const names = [voiceKeyOf(sender), ...listNamesOf(sender), ...(shown.startsWith('@') ? [shown] : [])];
  return names.find(name => lockedVoices.includes(name)) ?? names.find(name => own(userVoices, name));
}

const engineSettings = ({ engines }: Pick<NativeTts, 'engines'>, id: string) => own(engines, id);

export const isSwitchedOff = (nativeTts: Pick<NativeTts, 'engines'>, id: string) =>
  own(engineSettings(nativeTts, id), 'enabled') === false;

/** An engine's mode and its key, whatever else either side may hold under those names. */
function buildEngineOpts(alias: VoiceAlias, settings: unknown): EngineOptions {
  const { voice, rate, pitch, modelId, stability, similarity, style, engineMode, sampleRate, lang } = alias;
  const { apiKey, region, accessKeyId, secretAccessKey } = membersOf(settings);
  return {
    voice,
    rate,
    pitch,
    modelId,
    stability,
    similarity,
    style,
    sampleRate,
    lang,
    engine: engineMode,
    apiKey,
    region,
    accessKeyId,
    secretAccessKey,
  };
}

const unknownEngine = (id: string) => new Error(`unknown engine '${id}'`);

export function createAliasVoices(engines: Pick<Engines, 'get'>) {
  /** Chat falls silent with the internet, unless the computer's own voice steps in. */
  async function withoutInternet(text: string, { rate }: VoiceAlias, nativeTts: NativeTts, error: unknown) {
    const system = engines.get('sapi');
    if (!system?.available || isSwitchedOff(nativeTts, system.id)) throw error;
    console.warn(`[native-tts] Microsoft voice failed, ${system.name} speaks:`, (error as Error).message);
    // Its scale ends at 10 instead of 100.
    return system.synthesize(text, { rate: Math.round((rate ?? 0) / 10) });
  }

  return {
    async synthesizeViaAlias(alias: VoiceAlias, nativeTts: NativeTts, text: string): Promise<Sound> {
      const engine = engines.get(alias.engine);
      if (!engine) throw unknownEngine(alias.engine);
      try {
        return await engine.synthesize(text, buildEngineOpts(alias, engineSettings(nativeTts, engine.id)));
      } catch (error) {
        if (engine.id !== 'edge') throw error;
        return withoutInternet(text, alias, nativeTts, error);
      }
    },
    async listEngineVoices(id: string, nativeTts: NativeTts, refresh: boolean) {
      const engine = engines.get(id);
      if (!engine) throw unknownEngine(id);
      return engine.listVoices({ ...membersOf(engineSettings(nativeTts, engine.id)), refresh });
    },
  };
}
export type AliasVoices = ReturnType<typeof createAliasVoices>;
