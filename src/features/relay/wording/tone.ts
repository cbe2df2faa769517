/** What a state means for the streamer, on every page of the relay. */
export type Tone =
  /** All is well. */
  | 'success'
  /** In progress, or waiting. */
  | 'warning'
  /** It needs the streamer. */
  | 'attention'
  /** Stopped, or broken. */
  | 'danger'
  /** Nothing is wrong. */
  | 'muted'
  /** Switched off. */
  | 'faint';

export interface Wording {
  text: string;
  tone: Tone;
}
/** `say`: the same in fewer words, for whoever hears the page. */
export interface SpokenWording extends Wording {
  say: string;
}
