/** The names that streamers give to the scene for their breaks. */
export const BRB_SCENE_PATTERN = /\b(?:brb|be right back|break|pause|away)\b/i;

export const isBreakScene = (scene: string) => BRB_SCENE_PATTERN.test(scene);
