import { canSignInToAccount, openAccountSignIn } from '../../../components/nav/accountPage.ts';
import { placeOf } from '../../../components/nav/index.ts';
import { t } from '../../../i18n/index.ts';
import { usePanel } from '../../../live/panel.ts';
import { apiRead, postJson } from '../../../services/api.ts';
import { openTab } from '../../../services/pageEvents.ts';

/** Why the page can't go on, and the button that helps. */
interface Obstacle {
  why: string;
  action?: { label: string; run: () => void };
}

/** A button to a page that this build lacks would lead nowhere. */
const to = (tab: string, label: string) =>
  placeOf(tab) ? { action: { label, run: () => openTab(tab) } } : {};

/** How the public page of the bot's commands stands. */
export function useCommandsPage() {
  const { value, ask } = usePanel(() => apiRead('GET /api/commands-page/status', { query: { ask: '1' } }), {
    commandsPage: (_, { status }) => ({ ok: true as const, ...status }),
  });

  function obstacle(): Obstacle | null {
    if (!value) return null;
    const { signedIn, known, emailVerified, name } = value;
    if (!signedIn) {
      return {
        why: t('Sign in to your Sendaro account first: your commands page lives on it.'),
        ...(canSignInToAccount() && { action: { label: t('Sign in'), run: () => openAccountSignIn() } }),
      };
    }
    if (!known) {
      return {
        why: t("Couldn't reach your Sendaro account just now. Check your connection."),
        action: { label: t('Try again'), run: ask },
      };
    }
    if (!emailVerified) {
      return {
        why: t('Confirm your email first (we sent you a link), then you can turn your commands page on.'),
        ...to('account', t('Open Account')),
      };
    }
    if (name) return null;
    return {
      why: t(
        "Pick your page's address first: your commands page is at the same address as your Channel page.",
      ),
      ...to('channelPage', t('Pick an address')),
    };
  }

  return {
    /** Null until the app has told. */
    status: value,
    obstacle: obstacle(),
    async send() {
      await postJson('POST /api/commands-page/send');
      // Its answer may be older than what the live connection has told meanwhile.
      await ask();
    },
  };
}
export type CommandsPageState = ReturnType<typeof useCommandsPage>;
