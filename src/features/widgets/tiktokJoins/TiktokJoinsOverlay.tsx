/*
 * Shows a card for each TikTok viewer who joins, on a page made for OBS. useOverlay brings the
 * settings and the messages; showJoin sorts out the joins and hands them to useParticles, which
 * holds the cards now on screen. The sound comes after the card, because whether this page should
 * play it is asked separately. In the preview, two sample cards stand in while there are no real
 * ones.
 */
import '../../../overlay/page.css';
import '../../../overlay/narrow.css';
import './tiktokJoins.css';
import { memo, useEffect, useState } from 'react';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { verbatim } from '#shared/msg.ts';
import { pickNameColor } from '#shared/nameColor.ts';
import type { Settings } from '#shared/settings/index.ts';
import { isText } from '#shared/settings/rules.ts';
import { t } from '../../../i18n/index.ts';
import { nameForViewers } from '../../../overlay/chatCensor.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { isHeardHere } from '../../../overlay/heardHere.ts';
import { SampleTag } from '../../../overlay/SampleTag.tsx';
import { isPreview, useOverlay } from '../../../overlay/useOverlay.ts';
import { useParticles } from '../../../overlay/useParticles.ts';
import { createBlip } from './blip.ts';

/**
 * The censor setting lives outside the joins section, yet the names need it, so both travel as one
 * object.
 */
type Look = Settings['tiktokJoinsOverlay'] & Pick<Settings, 'censor'>;

/**
 * Both fields may be empty, but are never missing: joinOf puts '' in place of what isn't there.
 */
interface Join {
  user: string;
  avatarUrl: string;
}

/**
 * Time kept at the end of a card's life for its way out.
 */
const LEAVE_MS = 400;

/** What the preview shows while nobody joins. */
const SAMPLES = [verbatim('CheerfulOtter'), verbatim('FreshFollower')].map((user, id) => ({
  id,
  user,
  avatarUrl: '',
  lifeMs: 1e9,
}));

/**
 * Null means the message is no TikTok join. The display name wins, then uniqueId, then ''.
 */
function joinOf({ kind, type, platform, user, uniqueId, avatarUrl }: ShownMessage): Join | null {
  if (kind !== 'event' || type !== 'join' || platform !== 'tiktok') return null;
  return {
    user: user || (isText(uniqueId) ? uniqueId : ''),
    avatarUrl: isText(avatarUrl) ? avatarUrl : '',
  };
}

function Avatar({ user, avatarUrl }: Join) {
  // Set once the picture fails to load; the first letter then takes its place. Spreading the name
  // splits it by code points, so an emoji isn't cut in half, and an empty name gives "?".
  const [isLost, setLost] = useState(false);
  return (
    <span className="join-avatar" style={{ '--tint': pickNameColor(user) }}>
      {avatarUrl && !isLost ? (
        <img src={avatarUrl} alt="" referrerPolicy="no-referrer" onError={() => setLost(true)} />
      ) : (
        ([...user][0]?.toUpperCase() ?? '?')
      )}
    </span>
  );
}

/** A card comes and goes by its own style sheet: nothing is drawn again in between. */
const Card = memo(({ join, look }: { join: Join & { lifeMs: number }; look: Look }) => {
  // An empty name becomes the word for "anon" here, while Avatar gets the name as it came and
  // shows "?".
  const user = nameForViewers(look.censor, join.user || t('anon'));
  // --leave is when the way out begins: a life of 4000 ms gives 3600 ms. It never falls below 300
  // ms. The samples' 1e9 ms comes to over eleven days, so they stay put.
  return (
    <div
      className="join"
      data-motion={look.animation}
      lang={useCjkLanguage(user)}
      style={{ '--leave': `${Math.max(300, join.lifeMs - LEAVE_MS)}ms` }}
    >
      <div className="join-room">
        <div
          className="join-card"
          style={{
            borderRadius: look.borderRadius,
            background: look.bg,
            color: look.fg,
            '--mark': look.accentColor,
          }}
        >
          {look.showAvatar && <Avatar {...join} />}
          <span className="join-words">
            {look.showUsername && <bdi className="viewer-name">{user}</bdi>}
            <small>{t('joined')}</small>
          </span>
        </div>
      </div>
    </div>
  );
});

/** Viewers who come to the TikTok live, in OBS. */
export default function TiktokJoinsOverlay() {
  // createBlip is passed, not called, so React runs it once per mount and the sound device is kept
  // between drawings.
  const [blip] = useState(createBlip);
  // Hands stop to React as the cleanup, which closes the device when the page goes.
  useEffect(() => blip.stop, [blip]);
  const showJoin = async ({ message }: { message: ShownMessage }, { soundEnabled }: Look) => {
    const join = joinOf(message);
    if (!join) return;
    // Added before the wait below, so a slow answer about the sound can't hold up the card.
    add(join);
    if (soundEnabled && (await isHeardHere(['tiktokjoins'], message))) blip.play();
  };
  // add and clear come from the hook further down. Handlers that run later may use them, but
  // passing clear itself here would fail, as it has no value yet; hence the arrow around it.
  const look = useOverlay<Look>(({ tiktokJoinsOverlay: look, censor }) => look && { ...look, censor }, {
    onlyEvents: true,
    frames: { chat: showJoin, ...(isPreview && { previewChat: showJoin }), clear: () => clear() },
  });
  // Until the settings arrive this runs with one card and 4000 ms. A stored 0 falls back the same
  // way.
  const { particles, add, clear } = useParticles<Join>({
    most: look?.maxVisible || 1,
    lifeMs: look?.duration || 4000,
  });
  // Has to stay below the hooks, which must run in the same order at each drawing.
  if (!look) return null;
  const isSample = isPreview && particles.length === 0;
  return (
    <div className="overlay-page">
      <div className="joins" style={{ '--k': look.size || 1, fontFamily: fontStack(look.fontFamily) }}>
        {(isSample ? SAMPLES : particles).map(join => (
          <Card key={join.id} join={join} look={look} />
        ))}
      </div>
      <SampleTag show={isSample} />
    </div>
  );
}
