/** One set of chat sounds for the chat overlay and the chat window, so that no sound plays twice. */
const chime = (preset: string, volume: number) => ({
  enabled: false,
  preset,
  volume,
  /** The streamer's own file and its name. */
  custom: '',
  customName: '',
});

export const chatSounds = {
  /** False: the app plays them on this PC. True: the chat overlay plays them, and they go on stream. */
  viewersHear: false,
  chimes: {
    message: chime('tick', 0.18),
    firstTime: chime('chord', 0.32),
    event: chime('bell', 0.3),
    gift: chime('coin', 0.35),
    activity: chime('pop', 0.2),
  },
};
