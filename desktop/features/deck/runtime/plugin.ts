import type { DeckCommand, DeckDevice } from '#shared/contract/deck.ts';
import { cut, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';

/** The plugin asks for pictures every second. */
const LAPSE_MS = 5000;
const MOST_DEVICES = 20;

const readDevice = (sent: unknown): DeckDevice => ({
  name: cut(toText(own(sent, 'name')), 80),
  type: toNumber(own(sent, 'type') ?? -1),
});

/** The plugin in Elgato's program, as far as it has been heard of. */
export function createPluginLink() {
  let heardAt = Number.NEGATIVE_INFINITY;
  let devices: DeckDevice[] = [];
  let waiting: DeckCommand[] = [];
  const connected = () => performance.now() - heardAt < LAPSE_MS;

  return {
    connected,
    devices: () => (connected() ? devices : []),
    /** Asked for twice, it is still done once. */
    command(command: DeckCommand) {
      if (!waiting.some(({ type }) => type === command.type)) waiting.push(command);
    },
    /** Hands over what waits for it. Whatever was meant for a deck that has been away would only surprise. */
    heard(body: { devices?: unknown }): DeckCommand[] {
      const commands = connected() ? waiting : [];
      waiting = [];
      heardAt = performance.now();
      devices = itemsOf(body.devices).slice(0, MOST_DEVICES).map(readDevice);
      return commands;
    },
  };
}
