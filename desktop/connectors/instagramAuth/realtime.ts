import { connect, type TLSSocket } from 'node:tls';
import type { IgApiClient } from 'instagram-private-api';
import { own } from '#shared/settings/rules.ts';
import { inTime } from '../../lib/inTime.ts';

export interface RealtimeEars {
  /** Comments, or what holds them. */
  onMessages(messages: unknown): void;
  onError(error: Error): void;
  onClose(): void;
}

export interface Realtime {
  /** Fails when the channel can't be opened. */
  ready: Promise<void>;
  close(): void;
}

const HOST = 'edge-mqtt.facebook.com';
const READY_MS = 30_000;

interface Transport {
  duplex?: TLSSocket;
  connect(): Promise<void>;
}

/** Hears the comments of a live as they are written. */
export function openRealtime(
  ig: IgApiClient,
  broadcastId: string,
  inbox: Promise<{ seq_id: number; snapshot_at_ms: number }>,
  ears: RealtimeEars,
): Realtime {
  let socket: TLSSocket | null = null;
  let closed = false;

  /** While it connects, nobody listens to the library's own socket: a lost network would end the app. */
  const dial = (transport: Transport) =>
    new Promise<void>((resolve, reject) => {
      if (closed) return reject(new Error('closed'));
      socket = connect({ host: HOST, port: 443, servername: HOST, rejectUnauthorized: true }, resolve);
      socket.on('error', reject);
      transport.duplex = socket;
    });

  async function open() {
    const irisData = await inbox;
    const { GraphQLSubscriptions, RealtimeClient } = await import('instagram_mqtt');
    const realtime = new RealtimeClient(ig);
    // It tells of a failed start here, and never ends its promise.
    const failed = new Promise<never>((_, reject) => {
      realtime.on('error', error => {
        ears.onError(error);
        reject(error);
      });
    });
    realtime.on('receive', (_topic, messages = []) =>
      ears.onMessages(messages.map(({ data }) => own(own(data, 'message'), 'json') ?? data)),
    );
    realtime.on('liveRealtimeComments', ears.onMessages);

    const started = realtime.connect({
      graphQlSubs: [GraphQLSubscriptions.getLiveRealtimeCommentsSubscription(broadcastId)],
      irisData,
      autoReconnect: false,
    });
    const { transport } = realtime.mqtt as unknown as { transport: Transport };
    transport.connect = () => dial(transport);
    realtime.mqtt?.on('disconnect', ears.onClose);
    await Promise.race([started, failed]);
  }

  return {
    ready: inTime(READY_MS, open(), "Instagram's realtime channel didn't answer in time"),
    close() {
      closed = true;
      socket?.destroy();
    },
  };
}
