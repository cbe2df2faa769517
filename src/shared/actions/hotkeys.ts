/** One key alone would no longer type, but for those that type nothing anyway. */
export const isBareKey = (hotkey: string) =>
  !/.\+/.test(hotkey) && !/^(F\d+|Media.+|Volume.+|PrintScreen|num.+)$/.test(hotkey);
