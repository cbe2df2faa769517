import type { ShownMessage } from '#shared/contract/hub.ts';

type Sender = Pick<ShownMessage, 'platformUserId' | 'userLogin'> & { platform: string };

/** Whoever has this name there: a login, in lower case. */
export const viewerNamed = (platform: string, name: string) => `${platform}:@${name}`;

/**
 * Who wrote this, as "twitch:12345". Names are anybody's words, so "rumble:@ann" stands only where the platform tells no
 * id. Empty for nobody.
 */
export const viewerOf = ({ platform, platformUserId, userLogin }: Sender): string =>
  platformUserId ? `${platform}:${platformUserId}` : userLogin ? viewerNamed(platform, userLogin) : '';

/** Of a viewer as the functions above name them. */
export const platformOf = (viewer: string) => viewer.slice(0, viewer.indexOf(':'));

/** Who stands for a viewer's person: the streamer may have linked viewers of several platforms. Else the viewer. */
export type PersonOf = (viewer: string) => string;

/** Who wrote this, without what they are to the channel: that holds for their own words, and in its chat alone. */
export const withoutRole = ({
  platform,
  user,
  userName,
  userLogin,
  platformUserId,
}: Readonly<Record<string, unknown>>) => ({ platform, user, userName, userLogin, platformUserId });

/** A name as the streamer's filters judge it: nobody shouts or spams by being called "✨ANN✨", nor does a song. */
export const wordsOfName = (name: string) =>
  name.toLowerCase().replace(/\p{S}|\p{Default_Ignorable_Code_Point}/gu, '');
