import { layered, sameRecords } from '#shared/settings/layers.ts';
import { isList, isObject, itemsOf, type Members, own } from '#shared/settings/rules.ts';
import { LADDER_WARNINGS } from '#shared/settings/sendaroBot/autoMod.ts';
import { customCommand } from '#shared/settings/sendaroBot/commands.ts';
import { botTimer, redemption } from '#shared/settings/sendaroBot/index.ts';
import { inBraces } from './braceTokens.ts';

/** Texts that the app itself once wrote, and that said "shortly" twice over. */
const OLD_AD_TEXTS = [
  'Ad break starting (%arg%s) — back shortly!',
  'Ad break starting ({value}s): back shortly!',
];

/** It said "links isn't allowed here". */
const OLD_WARNING = "@{user} warning ({offense}): {rule} isn't allowed here.";

const listOr = (saved: unknown, fallback: unknown) =>
  structuredClone(isList(saved) ? saved : itemsOf(fallback));

const eachRecord = (value: unknown, change: (item: Members) => Members) =>
  isList(value) ? value.map(item => (isObject(item) ? change(item) : item)) : value;

/** The engine relies on every field: an older record gets those that were added since. */
const eachWhole = (value: unknown, clean: (item: unknown) => object | undefined, ...texts: string[]) =>
  eachRecord(value, item => inBraces({ ...clean(item), ...item }, ...texts));

function loadCommands(defaults: unknown, saved: unknown): Members {
  const commands = Object.entries(sameRecords(defaults, saved)).map(([name, merged]) => {
    const { platforms: _rebuilt, ...command } = merged as Members;
    const platforms = own(own(defaults, name), 'platforms');
    const where = platforms ? { platforms: layered(platforms, own(own(saved, name), 'platforms')) } : {};
    return [name, inBraces({ ...command, ...where }, 'response')];
  });
  return Object.fromEntries(commands);
}

/** Older installs kept a few of the bot's switches in `chatEvents`; they count until a bot section was saved. */
function seeded(defaults: Members, legacy: unknown): Members {
  return {
    ...defaults,
    enabled: own(legacy, 'enabled') ?? defaults.enabled,
    logMax: own(legacy, 'logMax') ?? defaults.logMax,
    platforms: layered(defaults.platforms, own(legacy, 'platforms')),
    rateLimits: layered(defaults.rateLimits, own(legacy, 'rateLimits')),
  };
}

export function loadSendaroBot(defaults: Members, saved: unknown, chatEvents: unknown): Members {
  const bot = layered(seeded(defaults, chatEvents), saved);
  const { points, greetings, ads, autoMod, raid } = bot as Record<string, Members>;

  const tiers = own(own(own(saved, 'points'), 'ranks'), 'tiers');
  if (!isList(tiers) || tiers.length === 0) {
    (points!.ranks as Members).tiers = listOr(own(own(defaults.points, 'ranks'), 'tiers'), []);
  }
  if (OLD_AD_TEXTS.includes(ads!.startTemplate as string)) {
    ads!.startTemplate = own(defaults.ads, 'startTemplate');
  }
  const escalation = autoMod!.escalation as Members;
  const steps = listOr(escalation.steps, own(own(defaults.autoMod, 'escalation'), 'steps'));
  const wordStep = (step: Members) =>
    inBraces(step.message === OLD_WARNING ? { ...step, message: LADDER_WARNINGS[0] } : step, 'message');
  const everywhere = { twitch: true, tiktok: true, kick: true, youtube: true };

  return {
    ...bot,
    commands: loadCommands(defaults.commands, own(saved, 'commands')),
    customCommands: eachRecord(
      eachWhole(listOr(own(saved, 'customCommands'), defaults.customCommands), customCommand, 'response'),
      command => ({ ...command, platforms: layered(everywhere, command.platforms) }),
    ),
    timers: eachWhole(listOr(own(saved, 'timers'), defaults.timers), botTimer, 'messages', 'text'),
    loyaltyStore: {
      redemptions: eachWhole(
        listOr(own(own(saved, 'loyaltyStore'), 'redemptions'), own(defaults.loyaltyStore, 'redemptions')),
        redemption,
        'message',
      ),
    },
    greetings: { ...greetings, firstTime: inBraces(greetings!.firstTime as Members, 'template') },
    ads: inBraces(ads!, 'startTemplate'),
    raid: inBraces(raid!, 'shoutoutTemplate'),
    autoMod: {
      ...autoMod,
      warn: inBraces(autoMod!.warn as Members, 'template'),
      escalation: { ...escalation, steps: eachRecord(steps, wordStep) },
    },
  };
}
