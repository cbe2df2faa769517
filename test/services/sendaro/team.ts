/*
 * Keeps the seats that streamers give to teammates, and answers the team routes from them. An
 * invite adds a seat in the state invited, accepting makes it active, and declining, leaving or
 * removing takes it out. Nearly all of this is shown through view, which builds one account's team
 * from the shared seats, names and log at the time of the reply. The returned helpers act for
 * other people on those same lists.
 */
import { own, toText } from '#shared/settings/rules.ts';
import type { Answer } from '../standIn.ts';
import type { Account, AccountRequest, SignIns } from './signIns.ts';

/**
 * The owner is an account, but the teammate is known only by e-mail, so someone without an account
 * can be invited. The time in at is set on the invite and serves view as both invitedAt and
 * acceptedAt.
 */
interface Seat {
  id: string;
  owner: Account;
  email: string;
  role: string;
  perms: string[];
  state: 'invited' | 'active';
  code: string;
  at: number;
}

/**
 * The order within a list counts, because isCustom compares the lists joined as text.
 */
const PRESETS: Record<string, string[]> = {
  mod: ['chatRead', 'chatMod', 'bot', 'info'],
  producer: ['chatRead', 'chatMod', 'bot', 'botSwitch', 'info', 'live', 'brb', 'platforms', 'videos'],
};

/** Streamers and the teammates whom they let help. */
export function createTeams({ answer, accounts }: SignIns) {
  const seats: Seat[] = [];
  const names = new Map<Account, string>();
  const log: { owner: Account; by: Account; action: string; detail: string; at: number }[] = [];
  const state = {
    /** Invites are mailed. */
    mails: true,
  };
  let made = 0;

  // The position in accounts, counted from 1: the first account has 1, and one that is not in the
  // list gets 0. Accounts have to keep their order for these numbers to hold.
  const idOf = (account: Account) => accounts.indexOf(account) + 1;
  // Puts the entry in front, so the log runs from newest to oldest.
  const note = (owner: Account, by: Account, action: string, detail = '') =>
    void log.unshift({ owner, by, action, detail, at: Date.now() });
  const linkOf = ({ code }: Seat) => `https://sendaro.test/dashboard/team?join=${code}`;
  // The same rights in another order count as custom: a mod with chatMod before chatRead does. The
  // role has to be a key of PRESETS, or there is no list to join.
  const isCustom = ({ role, perms }: Seat) => perms.join() !== PRESETS[role]!.join();
  const offer = (seat: Seat) => ({ role: seat.role, perms: seat.perms, custom: isCustom(seat) });

  // An account has two sides here: the seats it owns, found by the account object, and the seats
  // it was given, found by e-mail. The second kind is split by state into helping and invites.
  function view(me: Account) {
    const mine = seats.filter(({ owner }) => owner === me);
    const others = seats.filter(({ email }) => email === me.email);
    return {
      name: names.get(me) ?? '',
      shownName: '',
      seats: 3,
      used: mine.length,
      members: mine.map(seat => ({
        ...offer(seat),
        id: seat.id,
        email: seat.email,
        name: '',
        state: seat.state,
        invitedAt: seat.at,
        acceptedAt: seat.at,
      })),
      helping: others
        .filter(seat => seat.state === 'active')
        .map(seat => ({
          ...offer(seat),
          ownerId: idOf(seat.owner),
          name: names.get(seat.owner),
          state: seat.state,
        })),
      invites: others
        .filter(seat => seat.state === 'invited')
        .map(seat => ({ id: seat.id, name: names.get(seat.owner), role: seat.role, perms: seat.perms })),
      unconfirmed: false,
      log: log
        .filter(({ owner }) => owner === me)
        .map(({ by, action, detail, at }, id) => ({
          id,
          action,
          detail,
          at,
          you: by === me,
          actorName: '',
          actorEmail: by.email,
        })),
    };
  }

  const gone: Answer = { status: 404, body: { error: 'That invite was taken back.' } };
  const answers = (me: Account, more: object = {}): Answer => ({ body: { team: view(me), ...more } });

  // Both the id and the owner have to match, so a seat of another streamer is answered with the
  // same 404 as one that is gone. The respond call runs as an argument, before answers calls view,
  // so the team in the reply already shows the change.
  function member(action: string, respond: (seat: Seat, request: AccountRequest) => object | undefined) {
    answer(`POST /team/members/:id/${action}`, request => {
      const seat = seats.find(({ id, owner }) => id === request.params.id && owner === request.account);
      return seat ? answers(request.account, respond(seat, request)) : gone;
    });
  }

  // The counter made only rises, so a removed seat's id and code are not given out again; the
  // first are seat-1 and invite-0000000000000001. Where perms is undefined the seat takes the
  // role's own list. That list is shared with PRESETS, so replace a seat's perms and don't change
  // them in place.
  function invite(owner: Account, email: string, role = 'mod', perms = PRESETS[role]!) {
    const code = `invite-${String(++made).padStart(16, '0')}`;
    const seat: Seat = {
      id: `seat-${made}`,
      owner,
      email,
      role,
      perms,
      state: 'invited',
      code,
      at: Date.now(),
    };
    seats.push(seat);
    note(owner, owner, 'invite', `${email} (${role})`);
    return seat;
  }
  // The seat must still be in the list. For one already removed indexOf gives -1, and splice would
  // take out the last seat instead.
  function remove(seat: Seat) {
    seats.splice(seats.indexOf(seat), 1);
    return {};
  }

  answer('GET /auth/me', ({ account }) => ({ body: { email: account.email } }));
  answer('GET /team', ({ account }) => ({ body: view(account) }));
  answer('POST /team/name', ({ account, body }) => {
    names.set(account, toText(own(body, 'name')));
    return answers(account);
  });
  answer('POST /team/invite', ({ account, body }) => {
    const seat = invite(
      account,
      toText(own(body, 'email')),
      toText(own(body, 'role')),
      own(body, 'perms') as never,
    );
    return answers(account, { sent: state.mails, link: linkOf(seat) });
  });
  member('role', (seat, { body }) => {
    seat.role = toText(own(body, 'role'));
    // A new role brings its own rights, so a custom choice made before is dropped.
    seat.perms = PRESETS[seat.role]!;
    return {};
  });
  member('perms', (seat, { account, body }) => {
    const next = own(body, 'perms') as string[];
    // Worked out before the seat gets its new list, since both are needed. From bot and info to
    // bot and live, the log reads "+live -info".
    const changes = [
      ...next.filter(id => !seat.perms.includes(id)).map(id => `+${id}`),
      ...seat.perms.filter(id => !next.includes(id)).map(id => `-${id}`),
    ];
    seat.perms = next;
    note(account, account, 'perms', `${seat.email}: ${changes.join(' ')}`);
    return {};
  });
  // Spreading false adds nothing, so the reply has a sent field only when mailing was asked for.
  member('link', (seat, { body }) => ({
    link: linkOf(seat),
    ...(own(body, 'send') === true && { sent: state.mails }),
  }));
  // With onlyInvite a seat that has been accepted in the meantime stays, and the reply says so; an
  // open invite is removed.
  member('remove', (seat, { body }) =>
    own(body, 'onlyInvite') && seat.state === 'active' ? { alreadyJoined: true } : remove(seat),
  );
  answer('GET /team/join', ({ account, query }) => {
    const seat = seats.find(({ code }) => code === query.get('code'));
    if (!seat) return { body: { gone: true } };
    const forYou = seat.email === account.email;
    return { body: { ...offer(seat), name: names.get(seat.owner), forYou, confirmed: true } };
  });
  answer('POST /team/accept', ({ account, body }) => {
    const seat = seats.find(({ id, code }) => id === own(body, 'id') || code === own(body, 'code'));
    if (!seat) return gone;
    seat.state = 'active';
    note(seat.owner, account, 'join');
    return answers(account, { joined: { name: names.get(seat.owner) } });
  });
  answer('POST /team/decline', ({ account, body }) => {
    const seat = seats.find(({ id }) => id === own(body, 'id'));
    if (seat) remove(seat);
    return answers(account);
  });
  answer('POST /team/leave', ({ account, body }) => {
    // The ownerId is the number that view gave out through idOf, compared strictly. The e-mail has
    // to match as well, so an account leaves only its own seat.
    const seat = seats.find(
      ({ owner, email }) => idOf(owner) === own(body, 'ownerId') && email === account.email,
    );
    if (seat) remove(seat);
    return answers(account);
  });

  return {
    state,
    seats,
    /** Another streamer asks this one for help. */
    invite(owner: Account, name: string, email = accounts[0]!.email) {
      // Stored for the owner, because view reads the name of whoever invites from here.
      names.set(owner, name);
      return invite(owner, email);
    },
    /** The person who was asked joins, on the website. */
    accept(seat: Seat) {
      seat.state = 'active';
      // Someone without an account gets a plain object with the e-mail, which is what the log
      // shows as actorEmail. It equals no account, so you is false in the owner's log.
      const by = accounts.find(({ email }) => email === seat.email) ?? {
        id: '',
        email: seat.email,
        password: '',
      };
      note(seat.owner, by, 'join');
    },
    takeBack: remove,
    /** Something that a teammate did on the website. */
    act: (seat: Seat, action: string, detail = '') =>
      note(seat.owner, { id: '', email: seat.email, password: '' }, action, detail),
  };
}
