import type { HueLight } from '#shared/contract/integrations.ts';
import { pathPart } from '#shared/pathPart.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isList, isObject, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { askOutside } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import { createBridgeLine } from './bridge.ts';
import { type LightOptions, lightState } from './lightState.ts';

const PAIR_MS = 8000;
const ASK_MS = 6000;
/** Of the bridge's refusals. */
const KEY_UNKNOWN = 1;
const BUTTON_NOT_PRESSED = 101;

interface Deps {
  addresses: Pick<ServiceAddresses, 'hueDiscovery'>;
  /** The paired bridge; all empty without one. `bridgeId` is that of its certificate. */
  saved: () => { bridgeIp: string; username: string; bridgeId: string };
  /** A bridge that was paired before it had a certificate. */
  onIdentified: (bridgeId: string) => void;
  t: Translate;
  /** What bridges' certificates are signed with, unless the maker's. */
  roots?: readonly string[];
}

/** Of what the streamer typed, or copied from a browser. Empty when it is no address. */
function hostIn(typed: string) {
  const address = /^https?:\/\//i.test(typed) ? typed : `http://${typed}`;
  return URL.canParse(address) ? new URL(address).host : '';
}

/** The first thing that the bridge didn't like. */
const refusalIn = (answer: unknown) =>
  itemsOf(answer)
    .map(part => own(part, 'error'))
    .find(Boolean);

/** Philips Hue lights, through the bridge in the streamer's own network. */
export function createHue({ addresses, saved, onIdentified, t, roots }: Deps) {
  const line = createBridgeLine(roots);
  const notPaired = () => new Error(t('Hue not paired'));
  const nobodyThere = () =>
    new Error(t('No Hue bridge answers at this address. Check the address, and that the bridge is on.'));
  const knock: typeof line.ask = (...question) =>
    line.ask(...question).catch(() => {
      throw nobodyThere();
    });

  /** Asks the paired bridge, whose address holds the key to it. */
  async function ask(path: string, init: { method?: string; json?: object } = {}) {
    const { bridgeIp, username } = saved();
    if (!bridgeIp || !username) throw notPaired();
    const bridgeId = saved().bridgeId || (await line.idOf(bridgeIp));
    if (bridgeId !== saved().bridgeId && bridgeIp === saved().bridgeIp) onIdentified(bridgeId);
    const question = { ...init, timeoutMs: ASK_MS };
    const answer = await knock(bridgeIp, bridgeId, `/api/${pathPart(username)}/${path}`, question);
    // A bridge refuses in its answer; this is another device that was given its address.
    if (!answer?.ok) throw new Error(t("The Hue bridge isn't at its old address. Pair it again."));
    const { body } = answer;
    const refusal = refusalIn(body);
    if (own(refusal, 'type') === KEY_UNKNOWN) throw notPaired();
    if (refusal) throw new Error(toText(own(refusal, 'description')) || 'set light failed');
    return body;
  }

  return {
    /** Empty when none is found: the streamer can type its address. */
    async discover(): Promise<string[]> {
      const found = await askOutside(addresses.hueDiscovery, { timeoutMs: ASK_MS }).catch(() => null);
      return itemsOf(found?.body)
        .map(bridge => toText(own(bridge, 'internalipaddress')))
        .filter(Boolean);
    },

    /** Answers the app's key to the bridge, within half a minute after its button was pressed. */
    async pair(typed: string): Promise<{ bridgeIp: string; username: string; bridgeId: string }> {
      if (!typed.trim()) throw new Error('bridge IP required');
      const host = hostIn(typed.trim());
      if (!host) {
        throw new Error(t("This isn't an address. The Hue app shows it under Settings, My Hue system."));
      }
      const json = { devicetype: 'sendaro#desktop' };
      const bridgeId = await line.idOf(host);
      const answer = await knock(host, bridgeId, '/api', { method: 'POST', json, timeoutMs: PAIR_MS });
      if (!isList(answer?.body)) throw nobodyThere();
      const refusal = refusalIn(answer.body);
      if (own(refusal, 'type') === BUTTON_NOT_PRESSED) {
        throw new Error(t('Press the link button on the Hue bridge, then try again within 30s.'));
      }
      if (refusal) throw new Error(toText(own(refusal, 'description')) || 'pairing failed');
      const username = toText(own(own(answer.body[0], 'success'), 'username'));
      if (!username) throw new Error('bridge did not return a username');
      return { bridgeIp: host, username, bridgeId };
    },

    async listLights(): Promise<HueLight[]> {
      const lights = await ask('lights');
      return Object.entries(isObject(lights) ? lights : {}).map(([id, light]) => ({
        id,
        name: toText(own(light, 'name')),
        on: Boolean(own(own(light, 'state'), 'on')),
        reachable: own(own(light, 'state'), 'reachable') !== false,
      }));
    },

    /** One light, or "all". False when the options ask for nothing. */
    async setLight(lightId: string, options: LightOptions): Promise<boolean> {
      const json = lightState(options);
      if (Object.keys(json).length === 0) return false;
      // A viewer may have named it.
      if (!/^\w+$/.test(lightId)) throw new Error(`there is no light "${lightId}"`);
      const isAll = lightId.toLowerCase() === 'all';
      await ask(isAll ? 'groups/0/action' : `lights/${lightId}/state`, { method: 'PUT', json });
      return true;
    },
  };
}
export type Hue = ReturnType<typeof createHue>;
