/*
 * Puts a profile picker beside those navigation entries whose overlay has profiles. The entry's
 * name is looked up in a table, and the row found there tells the picker which settings to read
 * and write and how to build an address. The settings and the chosen id come from the live state,
 * while changes go back through the app window's callbacks. Chat has a picker of its own and
 * bypasses the table.
 */
import { msg } from '#shared/msg.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLive, useSetting } from '../../../live/index.tsx';
import { ChatProfilePicker } from './ChatProfilePicker.tsx';
import type { ConfigProfile } from './lists.ts';
import { ProfilePicker } from './ProfilePicker.tsx';

interface Overlay {
  title: string;
  list: 'musicProfiles' | 'carrouselProfiles' | 'likesProfiles';
  section: 'nowPlaying' | 'carrouselOverlay' | 'tiktokLikesOverlay';
  chosen: 'music' | 'carrousel' | 'likes';
  address: string;
  parameter: string;
}

/** The entries of the navigation whose overlay has profiles that are whole copies of its settings. */
const OVERLAYS: Partial<Record<string, Overlay>> = {
  music: {
    title: msg('Music profiles'),
    list: 'musicProfiles',
    section: 'nowPlaying',
    chosen: 'music',
    address: '/?view=nowplaying',
    parameter: 'musicProfile',
  },
  carrousel: {
    title: msg('Carousel profiles'),
    list: 'carrouselProfiles',
    section: 'carrouselOverlay',
    chosen: 'carrousel',
    address: '/?view=carrousel',
    parameter: 'carrouselProfile',
  },
  tiktokLikes: {
    title: msg('Likes profiles'),
    list: 'likesProfiles',
    section: 'tiktokLikesOverlay',
    chosen: 'likes',
    address: '/?view=tiktoklikes',
    parameter: 'likesProfile',
  },
};

/**
 * For a music profile with the id `profile-2` the address becomes
 * `/?view=nowplaying&musicProfile=profile-2`; a null id gives the bare address, which stands for
 * the main settings.
 */
function ConfigProfilePicker({ title, list, section, chosen, address, parameter }: Overlay) {
  const { chooseProfile, updateGlobalSettings } = useAppWindow();
  return (
    <ProfilePicker
      title={t(title)}
      profiles={useSetting(list) as readonly ConfigProfile[]}
      editingId={useLive('profiles', profiles => profiles[chosen])}
      onSelect={id => chooseProfile(chosen, id)}
      onChange={profiles => updateGlobalSettings({ [list]: profiles })}
      section={section}
      config={useSetting(section)}
      addressOf={id => (id ? `${address}&${parameter}=${encodeURIComponent(id)}` : address)}
    />
  );
}

/** The picker beside an entry of the navigation; nothing for an entry without profiles. */
export function ProfileChip({ item }: { item: string }) {
  // Chat profiles hold only overrides and not whole copies, so they don't fit the table.
  if (item === 'overlay') return <ChatProfilePicker />;
  const overlay = OVERLAYS[item];
  // The key mounts a new picker when the item changes, so a rename in progress isn't carried over
  // to another overlay.
  return overlay ? <ConfigProfilePicker key={item} {...overlay} /> : null;
}
