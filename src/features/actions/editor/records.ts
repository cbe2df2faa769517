/*
 * Turns lists from the settings, and the lights fetched over the API, into value and label pairs
 * for a field that stores an id. Every settings list is read whatever the kind, since hooks can't
 * be called conditionally, and the switch then picks one.
 */
import { useEffect } from 'react';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { readActions } from '../actions.ts';
import type { Records } from './fields.ts';

interface Choice {
  value: string;
  label: string;
}

/**
 * A thing without a name is shown by its id instead of as a blank entry.
 */
const choice = (value: string, name: string): Choice => ({ value, label: name || value });

/** The streamer's own things of one kind, for a field that names one by its id. */
export function useRecords(kind: Records | undefined): Choice[] {
  const actions = useSetting('actions');
  const timers = useSetting('timers').items;
  const goals = useSetting('goals').items;
  const scenes = useSetting('customScenes').scenes;
  // Without a bridge there are none, and the whole field is about all of them.
  const { value: lights, ask } = useAnswer(() => apiRequest('GET /api/hue/lights'));
  useEffect(() => {
    // Fields of other kinds send no request.
    if (kind === 'lights') ask();
  }, [kind, ask]);

  switch (kind) {
    case 'actions':
      return readActions(actions.items).map(({ id, name }) => choice(id, name));
    case 'webhooks':
      return actions.discord.webhooks.map(({ id, name }) => choice(id, name));
    case 'timers':
      return timers.map(({ id, name }) => choice(id, name));
    case 'goals':
      return goals.map(({ id, title }) => choice(id, title));
    case 'customScenes':
      return scenes.map(({ id, name }) => choice(id, name));
    case 'lights':
      // Until an answer has come, 'all' is the only choice.
      return [
        { value: 'all', label: t('All lights') },
        ...(lights?.lights ?? []).map(({ id, name }) => choice(id, name)),
      ];
    default:
      return [];
  }
}
