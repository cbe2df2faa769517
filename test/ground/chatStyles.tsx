/*
 * Draws sample chats over the painted scenes, steered by the page's address. With a style named,
 * that style appears once on each scene at full height; without one, each known style and
 * "default" get a small box, and the scenes take turns. Chat does the drawing for both: it puts
 * the style into a copy of the default settings and hands that to the pills and messages. Asking
 * for traffic swaps the samples in each box for Traffic.
 */
import '../../src/styles/index.css';
import { createRoot } from 'react-dom/client';
import { CHAT_STYLE_IDS } from '#shared/chatStyleIds.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { ChatMessageView } from '../../src/features/chat/message/ChatMessageView.tsx';
import { EventPill } from '../../src/features/chat/pills/EventPill.tsx';
import { TtsPill } from '../../src/features/chat/pills/TtsPill.tsx';
import { EVENTS, SAMPLES } from './chat/samples.ts';
import { SCENE_NAMES, Scene, type SceneName } from './chat/scenes.tsx';
import { Traffic } from './chat/Traffic.tsx';

// "?style=neon" shows one style over every scene, with "&lines=2" only a part of the chat, and with "&fresh" its
// entrance. Without a style all of them stand together. With "&traffic=3" so many lines a second come.
const query = new URLSearchParams(location.search);

/**
 * Null without the parameter. It is tested for truth, so an empty style counts as none.
 */
const one = query.get('style');
/**
 * A missing value becomes 0 and a word NaN; neither is above 0, so both leave the samples
 * standing.
 */
const traffic = Number(query.get('traffic') ?? 0);

interface ChatProps {
  scene: SceneName;
  chatStyle: string;
  lines: typeof SAMPLES;
  events: typeof EVENTS;
  width: number;
  height: number;
  zoom: number;
}

function Chat({ scene, chatStyle, lines, events, width, height, zoom }: ChatProps) {
  // A copy, since DEFAULTS is shared by all boxes on the page.
  const settings = { ...DEFAULTS.settings, chatStyle };
  // The width is divided by the zoom because zoom enlarges it again: 640 / 1.35 - 28 is about 446,
  // which with 14 on either side fills the 640. A message is grouped when its neighbour has the
  // same user; past either end the neighbour is undefined.
  return (
    <section style={{ position: 'relative', overflow: 'hidden', width, height }}>
      <Scene name={scene} />
      <div style={{ position: 'absolute', left: 14, bottom: 4, width: width / zoom - 28, zoom }}>
        {traffic > 0 ? (
          <Traffic perSecond={traffic} settings={settings} />
        ) : (
          <>
            {one && (
              <TtsPill
                settings={settings}
                tts={settings.tts.tiktok && { ...settings.tts.tiktok, enabled: true }}
              />
            )}
            {events.map(event => (
              <div key={event.id} style={{ marginBottom: 12 }}>
                <EventPill alert={event} settings={settings} />
              </div>
            ))}
            {lines.map((message, index) => (
              <ChatMessageView
                key={message.id}
                message={message}
                settings={settings}
                isGrouped={message.user === lines[index - 1]?.user}
                isNextGrouped={message.user === lines[index + 1]?.user}
                isFresh={query.has('fresh')}
              />
            ))}
          </>
        )}
      </div>
    </section>
  );
}

createRoot(document.getElementById('root')!).render(
  <main style={{ display: 'flex', flexWrap: 'wrap', width: 1920 }}>
    {one
      ? SCENE_NAMES.map(scene => (
          <Chat
            key={scene}
            chatStyle={one}
            lines={SAMPLES.slice(0, Number(query.get('lines') ?? SAMPLES.length))}
            scene={scene}
            events={EVENTS}
            width={640}
            height={1080}
            zoom={1.35}
          />
        ))
      : [...CHAT_STYLE_IDS, 'default'].map((chatStyle, index) => (
          <Chat
            key={index}
            chatStyle={chatStyle}
            scene={SCENE_NAMES[index % SCENE_NAMES.length]!}
            lines={SAMPLES.slice(1, 4)}
            events={EVENTS.slice(1)}
            width={384}
            height={360}
            zoom={1}
          />
        ))}
  </main>,
);
