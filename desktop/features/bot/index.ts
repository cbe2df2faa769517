import type { Hub, HubFeatures, PostChat } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import { makeModState } from '../../platforms/botRules/index.ts';
import type { Store } from '../../store/index.ts';
import type { AskTwitch } from './askTwitch.ts';
import { createCustomCommands } from './commands/customCommands.ts';
import { createCommands } from './commands/index.ts';
import { createCreditLine } from './creditLine.ts';
import { createBotData } from './data/index.ts';
import type { BotModule } from './module.ts';
import { createPageFetch } from './pageFetch.ts';
import { createPoints } from './points.ts';
import { createRoles } from './roles.ts';
import { createTemplates } from './templates.ts';

export { createAskTwitch } from './askTwitch.ts';
export { type CloudBot, createCloudBot } from './cloudBot.ts';
export type { BotData, PointRow, QuoteRemote } from './data/index.ts';
export { createCommandImport, type ImportCommands } from './import/index.ts';

interface Deps {
  userDataDir: string;
  store: Pick<Store, 'settings' | 'updateSettings' | 'twitchAuth' | 'connections'>;
  askTwitch: AskTwitch;
  cross: Hub['outbound']['forCommands'];
  /** Refuses where the account's own bot answers. */
  timerPostChat: PostChat;
}

/** The chat bot: its commands, and the modules that follow chat and the stream by themselves. */
export function createBot({ userDataDir, store, askTwitch, cross, timerPostChat }: Deps) {
  const data = createBotData(userDataDir);
  const roles = createRoles(store);
  const modState = makeModState();
  const render = createTemplates({ store, data, askTwitch, fetchPage: createPageFetch() });
  const custom = createCustomCommands(store);
  const commands = createCommands({ store, data, custom, roles, modState, render, askTwitch, cross });

  const modules: Record<string, BotModule> = {
    points: createPoints({ store, data }),
    credit: createCreditLine({ store, postChat: timerPostChat }),
  };
  const each =
    <Step extends keyof BotModule>(step: Step) =>
    (...given: Parameters<NonNullable<BotModule[Step]>>) => {
      for (const [name, module] of Object.entries(modules)) {
        const run = module[step] as ((...given: unknown[]) => void) | undefined;
        guard(`bot/${name}`, step, () => run?.(...given));
      }
    };

  return {
    render,
    matchesAny: commands.matchesAny,
    processCommand: commands.processCommand,
    onMessage: each('onMessage'),
    noteChat: each('noteChat'),
    onStreamOnline: each('onStreamOnline'),
    onSessionStart: each('onSessionStart'),
    onSessionEnd: each('onSessionEnd'),

    data,
    custom,
    roles,
    modState,
    /** After every save of the settings, too. */
    apply: each('apply'),
    stop() {
      each('stop')();
      commands.stop();
      data.persistNow();
    },
  } satisfies HubFeatures['bot'] & Record<string, unknown>;
}
export type Bot = ReturnType<typeof createBot>;
