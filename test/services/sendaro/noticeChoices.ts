import { type Members, membersOf, own } from '#shared/settings/rules.ts';
import type { SignIns } from './signIns.ts';

/** What the streamer wants to hear of by e-mail, and on the website. */
export function createNoticeChoices({ answer }: SignIns) {
  const state = {
    prefs: {
      email: { drop: true, protect: true, ended: true, report: true } as Members,
      screen: { drop: true, protect: true, report: true } as Members,
      skipSeen: true,
    },
    /** False while the service sends none. */
    mailOn: true,
  };
  answer('GET /account/notifications', ({ account }) => ({ body: { ...state, email: account.email } }));
  answer('POST /account/notifications', ({ body }) => {
    const { prefs } = state;
    Object.assign(prefs.email, membersOf(own(body, 'email')));
    Object.assign(prefs.screen, membersOf(own(body, 'screen')));
    const skipSeen = own(body, 'skipSeen');
    if (typeof skipSeen === 'boolean') prefs.skipSeen = skipSeen;
    return { body: { prefs } };
  });
  return state;
}
