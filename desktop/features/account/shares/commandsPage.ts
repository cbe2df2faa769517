/*
 * Publishes the bot's commands to the account's page and keeps the address it gets back in the
 * settings. A settings change requests a send, which waits a little, runs as a job and is skipped
 * if the account already took the same content. The hash of that content, and whether the page was
 * on in it, are remembered in the agreement. Failures that may pass are tried again after growing
 * waits, and `ask` reads the account's side without sending.
 */
import type { CommandsPageStatus } from '#shared/contract/cloud.ts';
import type { SettingsPatch } from '#shared/settings/index.ts';
import { isText, own, toText } from '#shared/settings/rules.ts';
import type { CloudLink } from '../../../connectors/cloudLink/index.ts';
import { createBackoff } from '../../../lib/backoff.ts';
import { createJobs } from '../../../lib/inTurn.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { settle } from '../../../lib/settle.ts';
import { commandsPage } from '../../../platforms/botRules/index.ts';
import type { Store } from '../../../store/index.ts';
import { createAgreement } from './agreement.ts';
import { stableHash } from './stableHash.ts';

const SEND_MS = 3000;
/**
 * Half a minute, two minutes, ten minutes. The length of the list is also the limit on retries.
 */
const RETRIES_MS = [30_000, 120_000, 600_000];
const PATH = '/api/commands-page';

interface State {
  /** Of what the account took last, and whether the page was on in it. */
  hash: string;
  isOn: boolean;
}

interface Deps {
  cloud: CloudLink;
  store: Pick<Store, 'settings' | 'updateSettings' | 'onSettingsChange'>;
  keeper: Keeper;
  t: (text: string) => string;
  onStatus: (status: CommandsPageStatus) => void;
}

/** Sends the bot's commands to the public page in the streamer's account, while the page is on. */
export function createCommandsPageShare({ cloud, store, keeper, t, onStatus }: Deps) {
  const jobs = createJobs('commandsPage');
  const agreement = createAgreement<State>({
    keeper,
    name: 'commands-page-share.json',
    area: 'commandsPage',
    start: () => ({ hash: '', isOn: false }),
    account: cloud.account,
  });
  const waits = createBackoff({ steps: RETRIES_MS, spread: 0 });
  let retry: NodeJS.Timeout | undefined;
  /** While the app was closed, the page may have been changed at the account. */
  let isFirst = true;
  let told = { name: '', emailVerified: true, known: false, lastAt: 0, error: '', pending: false };

  const page = () => store.settings.sendaroBot.commandsPage;
  const isSignedIn = () => cloud.status().signedIn;
  // The switch, the address and the sign-in are read afresh on each call, so `told` needn't follow
  // them.
  const status = (): CommandsPageStatus => ({
    ...told,
    enabled: page().enabled,
    signedIn: isSignedIn(),
    url: page().url,
  });
  function publish(news: Partial<typeof told>) {
    told = { ...told, ...news };
    onStatus(status());
  }

  let isKeeping = false;
  /** What `!commands` links to. The one thing that is written here, and nothing to send. */
  function keepAddress(url: unknown) {
    // An unchanged address is not written again, which spares a needless settings change.
    if (!isText(url) || !url || url === page().url) return;
    // Tells the listener below that this change is no reason to send.
    isKeeping = true;
    store.updateSettings({ sendaroBot: { commandsPage: { url } } } as SettingsPatch);
    isKeeping = false;
  }

  function content() {
    const { enabled, reply, showMods, name, url } = page();
    // A page that is off sends no commands, only that it is off.
    if (!enabled) return { enabled, source: 'app' };
    const shown = commandsPage(store.settings.sendaroBot);
    // The name drops out once there is an address. `send` hashes it as empty either way, so that
    // alone doesn't count as new content.
    return { enabled, reply, showMods, ...shown, source: 'app', ...(!url && name && { name }) };
  }

  function failed(error: string, mayPass: boolean) {
    console.warn("[commandsPage] couldn't send:", error);
    publish({ pending: mayPass, error });
    if (!mayPass || waits.attempt() >= RETRIES_MS.length) return;
    // The retry joins the same queue as other sends, and `unref` keeps a waiting one from holding
    // the process open.
    retry = setTimeout(() => void jobs.add('sending again', send), waits.next()).unref();
  }

  async function send() {
    // This send makes a waiting retry superfluous.
    clearTimeout(retry);
    const { enabled } = page();
    if (!isSignedIn()) return publish({ pending: enabled });
    const body = content();
    // The name is asked for until there is an address.
    const hash = stableHash({ ...body, name: '' });
    const { hash: taken, isOn } = agreement.now();
    // Switching off is sent once: `isOn` is still true then, and false after the account took it.
    // Equal content is skipped only after one send has succeeded since the start.
    if ((!enabled && !isOn) || (hash === taken && !isFirst)) return publish({ pending: false });

    const answer = await cloud.forward({ method: 'POST', path: PATH, body });
    if (answer.status >= 200 && answer.status < 300 && own(answer.body, 'ok') === true) {
      isFirst = false;
      // The hash is of what was sent, so a change made during the request differs from it and goes
      // up with the next send.
      agreement.change({ hash, isOn: enabled });
      waits.reset();
      keepAddress(own(answer.body, 'url'));
      return publish({ pending: false, lastAt: Date.now(), error: '' });
    }
    const reason =
      toText(own(answer.body, 'error')) ||
      t("Sendaro Cloud couldn't save your commands page. Try again in a minute.");
    // Too many requests and server errors may pass. Others, such as a 400 or a 200 without `ok`,
    // are reported and not tried again.
    failed(reason, answer.status === 429 || answer.status >= 500);
  }

  const soon = settle(() => void jobs.add('sending', send), SEND_MS);
  function request() {
    // With the page off here, there is something to send only if the account still has it on.
    if (!page().enabled && !agreement.now().isOn) return;
    publish({ pending: true });
    soon.request();
  }
  const stopListening = store.onSettingsChange(keys => {
    if (keys.includes('sendaroBot') && !isKeeping) request();
  });

  /** What the account knows of the page. Changes nothing there. */
  async function ask() {
    if (!isSignedIn()) return publish({ name: '', known: false });
    const { status, body } = await cloud.forward({ method: 'GET', path: PATH });
    // A failed answer leaves what was known before as it is.
    if (status !== 200 || own(body, 'ok') !== true) return;
    if (own(body, 'enabled') === true) keepAddress(own(body, 'url'));
    // Switched off there: the next send is no repetition.
    else agreement.change({ ...agreement.now(), hash: '' });
    // Only an explicit false counts as unverified, so an answer without the member raises no
    // alarm.
    publish({
      name: toText(own(body, 'name')),
      emailVerified: own(body, 'emailVerified') !== false,
      known: true,
    });
  }

  return {
    status,
    ask,
    /** Somebody may have signed in a moment ago. */
    async onOpen() {
      waits.reset();
      request();
      await ask();
    },
    // When signed out, `ask` makes no request and only forgets the name and what was known of the
    // account.
    onClose: () => (isSignedIn() ? undefined : ask()),
    /** "Send now". */
    async pushNow() {
      // The delayed send would only repeat this one. `send` still compares hashes, so unchanged
      // content may not go out.
      soon.cancel();
      waits.reset();
      await jobs.add('sending', send);
    },
    // Ends the delayed send, a waiting retry and the listening, but not a request that is already
    // under way.
    stop() {
      soon.cancel();
      clearTimeout(retry);
      stopListening();
    },
  };
}
export type CommandsPageShare = ReturnType<typeof createCommandsPageShare>;
