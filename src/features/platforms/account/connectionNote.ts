/*
 * Chooses the one sentence, and at most one button, that is shown under a platform's sign-in. The
 * choice depends first on where the sign-in in use comes from: the account, this PC or nowhere.
 * Within each of these, the connections that the account holds for the platform decide the rest.
 * It works on the given view alone and changes nothing; the caller turns `action` into a request.
 */
import type {
  AccountConnectionRow,
  AccountConnectionsView,
  AccountPlatform,
} from '#shared/contract/accountConnections.ts';
import { t } from '../../../i18n/index.ts';

export interface ConnectionNote {
  text: string;
  /** What the button does: a new sign-in, or one that the account holds already, by its id. */
  action?: { label: string; use?: string };
}

/**
 * Expects a row that is lost or not allowed, as any row that isn't lost gets the "doesn't let the
 * app use it" text. Both buttons lead to a new sign-in, so neither has a `use`.
 */
function notUsable({ lost, name }: AccountConnectionRow): ConnectionNote {
  return lost
    ? {
        text: t('{name} is in your Sendaro account, but it needs signing in again.', { name }),
        action: { label: t('Reconnect') },
      }
    : {
        text: t("{name} is in your Sendaro account, but it doesn't let the app use it yet.", { name }),
        action: { label: t('Allow the app') },
      };
}

/** Where a platform's sign-in lives, and what would be better. Null when there is nothing to say. */
export function connectionNote(
  { here, connections }: Pick<AccountConnectionsView, 'here' | 'connections'>,
  platform: AccountPlatform,
): ConnectionNote | null {
  const { from, afterStream, inAccount, name } = here[platform];
  const mine = connections.filter(row => row.platform === platform);

  if (from === 'account') {
    // A pending switch comes before the count of channels, so it is told even when there are
    // several.
    if (afterStream) return { text: t('Switching to {name} after the stream.', { name: afterStream }) };
    // The list of channels says it.
    if (mine.length > 1) return null;
    return { text: t('In your Sendaro account, so the website and your other PCs use it too.') };
  }

  if (from === 'pc') {
    if (afterStream) {
      return {
        text: t('Moving to your Sendaro account after the stream. It keeps working until then.'),
      };
    }
    // Asked before looking for broken connections: a sign-in that the account doesn't have yet is
    // offered for moving, whatever else the account holds.
    if (!inAccount) {
      const text = name
        ? t(
            '{name} is only signed in on this PC. Move it to your Sendaro account once, so the website uses it too. It keeps working meanwhile.',
            { name },
          )
        : t(
            'Only on this PC. Add it to your Sendaro account once, so the website uses it too. It keeps working meanwhile.',
          );
      return { text, action: { label: t('Move to my account') } };
    }
    // Two searches, so that a lost connection wins over one that isn't allowed, wherever it
    // stands. For Fox (fine), Owl (not allowed) and Elk (lost) the note is about Elk. If all are
    // fine there is no note.
    const broken = mine.find(({ lost }) => lost) ?? mine.find(({ appAllowed }) => !appAllowed);
    return broken ? notUsable(broken) : null;
  }

  // With nothing in use here, a working connection is offered before a broken one is mentioned:
  // Elk (lost) followed by Fox gives "Use it here" for Fox.
  const usable = mine.find(({ lost, appAllowed }) => appAllowed && !lost);
  if (usable) {
    return {
      text: t('{name} is in your Sendaro account.', { name: usable.name }),
      action: { label: t('Use it here'), use: usable.id },
    };
  }
  // No row was usable, so the first one, if there is one, is broken in one of the two ways that
  // `notUsable` expects.
  return mine[0] ? notUsable(mine[0]) : null;
}
