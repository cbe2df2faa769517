import type { Agreement } from './agreement.ts';
import { firstAgreement, isAsInstalled } from './firstAgreement.ts';
import { type Digest, differences, digestOf, filled, isSame } from './pieces.ts';
import { type Plan, plan } from './plan.ts';
import { stableHash } from './stableHash.ts';

/** Whoever has read the account before it changed has written to it by then. */
export const SURE_MS = 4000;
/** How old what was read may be when it is written over. */
export const FRESH_MS = SURE_MS / 2;
/** One section that comes back different again and again would travel for good. */
const BACK_MOST = 3;
const BACK_WITHIN_MS = 60_000;

/** What is known of one section since both sides first met. */
interface Known {
  agreed: Digest;
  /** When its parts changed here, by their path, until both sides agree again. */
  changed: Record<string, number>;
  /** What was changed here: how it was before, as JSON, until the account is seen to have kept the change. */
  past?: Record<string, string[]>;
  /** When both last agreed on such a change. */
  newAt?: number;
  /** It was sent for the first time, and nobody knows whether it arrived. */
  isOpen?: true;
}
export interface LedgerState {
  sections: Record<string, Known>;
}
export const NO_SECTIONS: LedgerState = { sections: {} };

const textOf = (part: unknown) => JSON.stringify(part ?? null);

function changedNow(before: Digest | undefined, after: Digest, section: string): Record<string, number> {
  const now = Date.now();
  return Object.fromEntries(differences(before, after, section).map(([path]) => [path, now]));
}

function withPast(known: Known | undefined, parts: ReturnType<typeof differences>) {
  const past = { ...known?.past };
  for (const [path, part] of parts) past[path] = [...new Set([...(past[path] ?? []), textOf(part)])];
  return past;
}

interface Deps {
  agreement: Pick<Agreement<LedgerState>, 'now' | 'change'>;
  /** What a section holds where nobody has set anything. */
  defaults: (section: string) => unknown;
  /** The account takes whatever it is sent, so that two PCs may overwrite each other unheard. */
  isOverwritten: boolean;
}

interface Sides {
  here: unknown;
  there: unknown;
  changedThere: number;
  mayTake: boolean;
  /** Nobody had set anything in this account before this PC met it. */
  isUnused?: boolean;
}

/** Remembers of each shared section what this PC and the account agreed on, and plans what each should hold. */
export function createLedger({ agreement, defaults, isOverwritten }: Deps) {
  /** What was last seen here. Some sections are megabytes. */
  const seen = new Map<string, Digest>();
  const unset = new Map<string, Digest>();
  const lastSent = new Map<string, string>();
  const sentBack = new Map<string, number[]>();

  const knownOf = (section: string): Known | undefined => agreement.now().sections[section];
  function digestOfDefaults(section: string) {
    const digest = unset.get(section) ?? digestOf(defaults(section), section);
    unset.set(section, digest);
    return digest;
  }
  function keep(section: string, known: Known) {
    const { sections } = agreement.now();
    if (!isSame(sections[section], known)) agreement.change({ sections: { ...sections, [section]: known } });
  }
  function mayGoBack(section: string) {
    const now = Date.now();
    const recent = (sentBack.get(section) ?? []).filter(at => now - at < BACK_WITHIN_MS);
    sentBack.set(section, [...recent, now].slice(-BACK_MOST));
    return recent.length < BACK_MOST;
  }

  function agreedOn(section: string, { here, there, isUnused = false }: Sides) {
    const [known, installed] = [knownOf(section), digestOfDefaults(section)];
    if (known || isUnused) return filled(known?.agreed, installed);
    return firstAgreement(digestOf(here, section), digestOf(there, section), installed);
  }

  function termsOf(section: string, sides: Sides) {
    const known = knownOf(section);
    return {
      ...sides,
      agreed: agreedOn(section, sides),
      changedHere: (path: string) => known?.changed[path] ?? known?.changed[section] ?? 0,
      wasBefore: (path: string, part: unknown) => known?.past?.[path]?.includes(textOf(part)) === true,
    };
  }

  /** `here`: what this PC now holds. */
  function agree(
    section: string,
    { agreed = digestOfDefaults(section), sends }: Pick<Plan, 'agreed' | 'sends'>,
    here: unknown,
  ) {
    const known = knownOf(section);
    const digest = digestOf(here, section);
    seen.set(section, digest);
    const now = Date.now();
    // What came from elsewhere may be taken back there. What was changed here is, unless somebody didn't know of it.
    const replaced = differences(filled(known?.agreed, digestOfDefaults(section)), agreed, section).filter(
      ([path]) => isOverwritten && known?.changed[path] !== undefined,
    );
    const isSure = replaced.length === 0 && !sends && now - (known?.newAt ?? 0) >= SURE_MS;
    const past = isSure ? {} : withPast(known, replaced);
    const newAt = replaced.length > 0 ? now : known?.newAt;
    keep(section, {
      agreed,
      changed: isSame(digest, agreed) ? {} : (known?.changed ?? changedNow(agreed, digest, section)),
      ...(Object.keys(past).length > 0 && { past, newAt }),
    });
  }

  return {
    hasMet(section: string) {
      const known = knownOf(section);
      return known !== undefined && !known.isOpen;
    },
    hasMetAny: () => Object.values(agreement.now().sections).some(({ isOpen }) => !isOpen),

    /** It may have changed here. Answers whether it did. */
    look(section: string, value: unknown) {
      const digest = digestOf(value, section);
      const before = seen.get(section);
      seen.set(section, digest);
      const known = knownOf(section);
      const changed = changedNow(before ?? known?.agreed, digest, section);
      const isChanged = Object.keys(changed).length > 0;
      if (!known || !isChanged) return isChanged;
      // After a start nobody knows which of them are new.
      keep(section, {
        ...known,
        changed: before ? { ...known.changed, ...changed } : { ...changed, ...known.changed },
      });
      return true;
    },

    /** Nobody has set any of it. */
    isAsInstalled: (section: string, value: unknown) =>
      isAsInstalled(digestOf(value, section), digestOfDefaults(section)),

    plan(section: string, sides: Sides): Plan {
      const terms = termsOf(section, sides);
      const next = plan(section, terms);
      if (!next.sends || stableHash(next.there) !== lastSent.get(section) || mayGoBack(section)) return next;
      console.warn(`[account] ${section} keeps coming back different: the account's counts`);
      return plan(section, { ...terms, insists: false });
    },

    agree,

    /** What an older version knew. `agreed`: undefined where nobody can tell any more. */
    adopt(section: string, agreed: unknown, changedAt = 0) {
      const digest = agreed === undefined ? digestOfDefaults(section) : digestOf(agreed, section);
      keep(section, { agreed: digest, changed: { [section]: changedAt } });
    },

    /** Before it is sent: the answer may never come, and what the account then holds may be out of date here. */
    sending(section: string, here: unknown) {
      const digest = digestOf(here, section);
      const unset = digestOfDefaults(section);
      const known = knownOf(section) ?? {
        agreed: unset,
        changed: changedNow(unset, digest, section),
        isOpen: true,
      };
      const past = withPast(known, differences(digest, filled(known.agreed, unset), section));
      keep(section, { ...known, past, newAt: Date.now() });
    },

    /** The account took `value`. `sides`: what was here then, and what the account made of it. */
    sent(section: string, value: unknown, sides: Sides, here: unknown) {
      lastSent.set(section, stableHash(value));
      const { agreed } = plan(section, termsOf(section, sides));
      agree(section, { agreed, sends: false }, here);
    },
  };
}
export type Ledger = ReturnType<typeof createLedger>;
