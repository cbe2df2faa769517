/** Who and what started a scene. */
export interface SceneEventContext {
  user: string;
  /** A scene shows nobody who is banned meanwhile. Empty where nobody knows it. */
  userId: string;
  platform: string;
  avatarUrl: string | null;
  eventType: string;
  value: string | number;
  /** The same as viewers read it. */
  amount: string;
  /** What viewers pay for it in US dollars, about; 0 where nobody knows. */
  usd: number;
  giftName: string;
  /** By a test: nothing of that stays on stream. */
  simulated: boolean;
}

interface Done {
  ok: true;
}

export interface CustomSceneRoutes {
  'POST /api/customscenes/trigger': {
    body: { sceneId: string; eventContext?: Partial<SceneEventContext> };
    answer: { ok: true; playId: string };
  };
  'POST /api/customscenes/open': { answer: Done };
  'POST /api/customscenes/close': { answer: Done };
  'POST /api/customscenes/size': { body: { width?: number; height?: number }; answer: Done };
  'GET /api/customscenes/avatar': {
    query: { platform?: string; username?: string };
    answer: { url: string | null };
  };
}

export interface CustomSceneFrames {
  /** The pages decide whether they know the scene. */
  customScenePlay: { sceneId: string; playId: string; eventContext: Partial<SceneEventContext> | null };
}
