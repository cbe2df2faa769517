import type { SettingsTree } from '../settings/index.ts';
import type { KnownStatus } from './hub.ts';

type Connections = SettingsTree['connections'];

export interface ConnectionRoutes {
  /** What each named platform reads, and whether it is on. Fields that aren't sent stay. */
  'POST /api/connections': {
    body: { [Platform in keyof Connections]?: Partial<Connections[Platform]> };
    answer: { ok: true; connections: Connections };
  };
  /** Switches one platform with the settings that it has. */
  'POST /api/connect/:platform': {
    body: { action?: 'connect' | 'disconnect' | 'reconnect' };
    answer: {
      ok: true;
      platform: string;
      action: string;
      status: KnownStatus | null;
      connections: Connections;
    };
  };
}
