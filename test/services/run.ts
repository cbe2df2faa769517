// Stand-ins beside a running app: `npm run services twitch sendaro`, then `npm start` with the line that it prints.
// What each of them can do is at hand by its name, such as `twitch.chat({ user: 'Ann', text: 'hi' })`.
import { start as startPrompt } from 'node:repl';
import type { ServiceAddresses } from '../../desktop/connectors/serviceAddresses.ts';
import { startAnthropic } from './anthropic.ts';
import { startDiscord } from './discord.ts';
import { startFacebook } from './facebook.ts';
import { startHue } from './hue.ts';
import { startInstagram } from './instagram.ts';
import { startKick } from './kick.ts';
import { startLastFm } from './lastFm.ts';
import { startObs } from './obs.ts';
import { startPlatform } from './platform.ts';
import { startR2 } from './r2.ts';
import { startRumble } from './rumble.ts';
import { startSendaro } from './sendaro.ts';
import { startSpeakerBot } from './speakerBot.ts';
import { startSpeech } from './speech.ts';
import { startSpotify } from './spotify.ts';
import { startStreamDeck } from './streamDeck.ts';
import { startStreamelements } from './streamelements.ts';
import { startStreamlabs } from './streamlabs.ts';
import { startSupabase } from './supabase.ts';
import { startTiktok } from './tiktok.ts';
import { startTipeee } from './tipeee.ts';
import { startTranslate } from './translate.ts';
import { startTwitch } from './twitch.ts';
import { startVrchat } from './vrchat.ts';
import { startYoutube } from './youtube.ts';

interface Running {
  services: Partial<ServiceAddresses>;
  /** Where the app finds it by its own settings. */
  hint?: string;
  stop(): Promise<void>;
}

const STARTS: Record<string, () => Promise<Running>> = {
  anthropic: startAnthropic,
  discord: startDiscord,
  facebook: startFacebook,
  hue: startHue,
  instagram: startInstagram,
  kick: startKick,
  lastfm: startLastFm,
  obs: startObs,
  platform: startPlatform,
  r2: startR2,
  rumble: startRumble,
  // startSendaro gives its address but no services map, so the map is added here.
  sendaro: async () => {
    const sendaro = await startSendaro();
    return { ...sendaro, services: { sendaro: sendaro.address } };
  },
  speakerbot: startSpeakerBot,
  speech: startSpeech,
  spotify: startSpotify,
  streamdeck: () => startStreamDeck(),
  streamelements: startStreamelements,
  streamlabs: startStreamlabs,
  supabase: startSupabase,
  tiktok: startTiktok,
  tipeee: startTipeee,
  translate: startTranslate,
  twitch: startTwitch,
  vrchat: startVrchat,
  youtube: startYoutube,
};

const names = process.argv.slice(2);
const unknown = names.find(name => !Object.hasOwn(STARTS, name));
// Checked before anything is started, so a misspelt name leaves nothing half running.
if (names.length === 0 || unknown) {
  console.log(`${unknown ? `There is no "${unknown}". ` : ''}Choose from: ${Object.keys(STARTS).join(', ')}`);
  process.exit(1);
}

/**
 * All of them start side by side, and one that fails ends the whole run, as nothing catches its
 * error.
 */
const running = Object.fromEntries(
  await Promise.all(names.map(async name => [name, await STARTS[name]!()] as const)),
);
const services = Object.assign({}, ...Object.values(running).map(one => one.services));
// The single quotes keep a shell from taking apart the double quotes of the JSON.
console.log(`SENDARO_SERVICE_ADDRESSES='${JSON.stringify(services)}'\n`);

for (const { hint } of Object.values(running)) if (hint) console.log(`${hint}\n`);

const prompt = startPrompt();
Object.assign(prompt.context, running);
// Servers that still listen would keep the process alive after the prompt is closed, so it is
// ended outright.
prompt.on('exit', () => process.exit());
