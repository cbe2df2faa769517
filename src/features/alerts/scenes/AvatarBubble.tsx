import { useEffect, useState } from 'react';
import type { SceneElement } from '#shared/settings/customScenes.ts';
import { apiRequest } from '../../../services/api.ts';
import { HUES } from '../../../theme/tokens.ts';
import type { SceneContext } from './plays.ts';
import { told } from './words.ts';

const COLORS = [HUES.violet, HUES.teal, HUES.pink, HUES.orange, HUES.green];

function colorOf(name: string) {
  let sum = 0;
  for (let index = 0; index < name.length; index++) sum += name.charCodeAt(index);
  return COLORS[sum % COLORS.length];
}

interface AvatarBubbleProps {
  /** Where the viewer's picture comes from; "event" for wherever the scene was started. */
  from: SceneElement['avatarPlatform'];
  context: SceneContext;
}

/** Empty until the picture is found, and for good where there is none. */
function useAvatar({ from, context }: AvatarBubbleProps) {
  const [found, setFound] = useState('');
  // By a censored name it would be somebody else's.
  const user = told(context, 'realUser') || told(context, 'user');
  const sent = from === 'event' ? told(context, 'avatarUrl') : '';
  const platform = from === 'event' ? told(context, 'platform') : from;

  useEffect(() => {
    setFound('');
    if (sent || !user || !platform) return;
    let isWanted = true;
    apiRequest('GET /api/customscenes/avatar', { query: { platform, username: user } }).then(
      ({ url }) => isWanted && setFound(url ?? ''),
      // The letter stays.
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [sent, user, platform]);
  return sent || found;
}

/** The viewer who started the scene. */
export function AvatarBubble(props: AvatarBubbleProps) {
  const picture = useAvatar(props);
  const [broken, setBroken] = useState('');
  const user = told(props.context, 'user');
  return (
    <div className="scene-avatar" style={{ background: colorOf(user) }}>
      {picture && picture !== broken ? (
        <img src={picture} alt="" referrerPolicy="no-referrer" onError={() => setBroken(picture)} />
      ) : (
        ([...user][0]?.toUpperCase() ?? '?')
      )}
    </div>
  );
}
