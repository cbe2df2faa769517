import { msg } from '#shared/msg.ts';

/** Why there is no link to OBS and what the streamer can do, to be passed through `t`. */
export const FAILURES = {
  passwordMissing: msg(
    'OBS asks for a password. Copy it from OBS (Tools → WebSocket Server Settings → Show Connect Info) into the Password box under Tools → Actions → OBS.',
  ),
  passwordWrong: msg(
    'That password is wrong. Copy it again from OBS (Tools → WebSocket Server Settings → Show Connect Info) into the Password box under Tools → Actions → OBS.',
  ),
  lost: msg('OBS was closed or lost the connection. Open OBS and this connects by itself.'),
  howToSwitchOn: msg(
    'Still not connecting? In OBS: Tools → WebSocket Server Settings → tick Enable WebSocket server.',
  ),
};
