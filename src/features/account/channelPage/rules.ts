import { t } from '../../../i18n/index.ts';

export interface ChannelLink {
  platform: string;
  url: string;
}

export interface PageForm {
  /** The last part of its address. */
  name: string;
  title: string;
  bio: string;
  links: readonly ChannelLink[];
  mode: string;
  enabled: boolean;
}

export interface LinkPlatform {
  id: string;
  label: string;
  /** Empty where the platform has no site of its own. */
  host: string;
}

/** What the service knows of the page. Fields that only it knows travel back unchanged. */
export interface ChannelPageState {
  page: PageForm;
  suggestions: readonly (ChannelLink & { label: string })[];
  platforms: readonly LinkPlatform[];
  emailVerified: boolean;
  /** The page itself, and what every page's address begins with. */
  url: string;
  base: string;
  limits: { title: number; bio: number; links: number };
}

/** What the streamer has changed since the last save. */
export type Edits = Partial<PageForm>;

export const isFilled = ({ url }: ChannelLink) => url.trim() !== '';

/** What keeps the page from being turned on; empty when it can be. */
export function whyOff({ name, links }: PageForm, emailVerified: boolean): string {
  if (!emailVerified) return t('Confirm your email first');
  if (!name.trim()) return t("Pick your page's address first");
  return links.some(isFilled) ? '' : t('Add at least one channel first');
}

/** A save takes away what it has sent. What was typed while it was under way stays. */
export const unsent = (now: Edits, sent: Edits): Edits =>
  Object.fromEntries(
    Object.entries(now).filter(
      ([field, value]) => JSON.stringify(value) !== JSON.stringify(sent[field as keyof Edits]),
    ),
  ) as Edits;

/** The platform whose site an address is on; undefined for any other one. */
export function platformOfAddress(address: string, platforms: readonly LinkPlatform[]) {
  const site = address
    .trim()
    .toLowerCase()
    .replace(/^https?:\/\//, '')
    .replace(/[/?#:].*$/s, '');
  return platforms.find(({ host }) => host && (site === host || site.endsWith(`.${host}`)))?.id;
}

/** "@name" where the address ends in one. */
export function channelHandle(address: string): string {
  const last = address
    .replace(/[?#].*$/s, '')
    .replace(/\/+$/, '')
    .split('/')
    .at(-1)!;
  const isHandle = /^@?[\p{L}\p{N}_.-]{2,}$/u.test(last) && !/\.(com|tv|gg|live)$/i.test(last);
  return isHandle ? `@${last.replace(/^@/, '')}` : '';
}

export const typedName = (typed: string) => typed.toLowerCase().replace(/[^a-z0-9_-]/g, '');
