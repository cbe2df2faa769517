import { own, toText } from '#shared/settings/rules.ts';

/** What the tokens of the bot's texts may come to in chat. */
const SAMPLES: Readonly<Record<string, string>> = {
  user: 'Robin',
  sender: 'Robin',
  touser: 'Friend',
  target: 'Friend',
  channel: 'yourchannel',
  args: 'hello there',
  query: 'hello there',
  arg1: 'hello',
  arg2: 'there',
  count: '42',
  random: '57',
  uptime: '2h 15m',
  streamuptime: '2h 15m',
  followage: '3 months',
  game: 'Just Chatting',
  streamgame: 'Just Chatting',
  category: 'Just Chatting',
  title: 'come hang out!',
  streamtitle: 'come hang out!',
  points: '420 points',
  balance: '420 points',
  time: '14:30',
  date: '2026-06-20',
  day: 'Saturday',
};

/** A template as it would read in chat. `samples` are what only this text knows. */
export function fillTemplatePreview(template: string, samples: Readonly<Record<string, string>> = {}) {
  function sampleOf(typed: string) {
    const name = typed.trim().toLowerCase();
    const known = name.startsWith('random') ? 'random' : name;
    return toText(own(samples, known) ?? own(SAMPLES, known));
  }
  return template
    .replace(/\{([^{}]+)\}/g, (_, name: string) => sampleOf(name))
    .replace(/\$\(\s*([A-Za-z0-9]+)(?:\s(?:\([^()]*\)|[^)])*)?\)/g, (_, name: string) => sampleOf(name));
}
