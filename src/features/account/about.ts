import { msg } from '#shared/msg.ts';

/** What the pages of the account are for, by their tabs. */
export const ABOUT = {
  channelPage: msg('One public page with all your channels, at your own address.'),
  team: msg(
    'Invite teammates to help run your stream from their own accounts, and open the streams you help with.',
  ),
  emailNotifications: msg(
    'What Sendaro tells you about, and where: a pop-up on this PC, in the app, or by email.',
  ),
} as const;
