import type { WebSocket } from 'ws';
import { parseIrcLine } from '../../../desktop/platforms/index.ts';
import type { State } from './state.ts';

/** Twitch's older chat socket: the shared bot sits there, and anybody may read along. */
export function createIrc(state: State) {
  /** By nick, who is in the streamer's chat. */
  const members = new Map<string, WebSocket>();
  /** Of those who knew the right password; readers without a sign-in need none. */
  const mayJoin = (nick: string, password: string) =>
    nick.startsWith('justinfan') || (nick === state.bot.login && password === `oauth:${state.bot.token}`);

  function greet(socket: WebSocket) {
    let password = '';
    let nick = '';
    const say = (...lines: string[]) => socket.send(lines.map(line => `${line}\r\n`).join(''));

    const commands: Record<string, (params: string[]) => void> = {
      CAP: params => say(`:tmi.twitch.tv CAP * ACK :${params.at(-1)}`),
      PASS([given = '']) {
        password = given;
      },
      NICK([given = '']) {
        nick = given;
        if (mayJoin(nick, password)) say(`:tmi.twitch.tv 001 ${nick} :Welcome, GLHF!`);
        else say(':tmi.twitch.tv NOTICE * :Login authentication failed');
      },
      JOIN([channel = '']) {
        if (!mayJoin(nick, password)) return;
        members.set(nick, socket);
        say(`:${nick}!${nick}@${nick}.tmi.twitch.tv JOIN ${channel}`);
      },
      PING: ([word]) => say(`:tmi.twitch.tv PONG tmi.twitch.tv :${word}`),
    };
    socket.on('message', data => {
      for (const text of String(data).split('\r\n')) {
        const line = parseIrcLine(text);
        if (line) commands[line.command]?.(line.params);
      }
    });
    socket.on('close', () => members.delete(nick));
  }

  return {
    greet,
    members,
    /** A raw line to everybody in the chat. */
    tell(line: string) {
      for (const socket of members.values()) socket.send(`${line}\r\n`);
    },
    /** `from`: another streamer, in whose chat it was written. */
    say(user: string, text: string, tags = 'badges=', from = state.me.login) {
      const { login, display_name } = state.userOf(user);
      const rooms = `room-id=${state.me.id};source-room-id=${state.userOf(from).id}`;
      this.tell(
        `@${tags};display-name=${display_name};${rooms} :${login}!${login}@${login}.tmi.twitch.tv PRIVMSG #${state.me.login} :${text}`,
      );
    },
    /** Twitch notes something, with or without words of the viewer. */
    note(type: string, user: string, text = '') {
      const { login, display_name } = state.userOf(user);
      const tags = `badges=;display-name=${display_name};login=${login};msg-id=${type};room-id=${state.me.id}`;
      this.tell(`@${tags} :tmi.twitch.tv USERNOTICE #${state.me.login}${text && ` :${text}`}`);
    },
  };
}
