/** No two letters stand side by side between the brackets, nor two Latin ones as in "(y/n)". */
const JAPANESE = String.raw`(?![^()（）]{0,20}(?<letter>[A-Za-z])[^()（）]{0,20}(?!\k<letter>)[A-Za-z])(?=[^()（）]{0,20}[^\p{Ll}\p{Lu}\p{Lo}\s?!])(?:(?![\p{Ll}\p{Lu}\p{Lo}]{2})[^()（）\p{N}]){2,20}`;

/** A voice reads them as "colon dee" or "omega". "xD" and "uwu" are none: people say them, too. */
export const TYPED_FACES = new RegExp(
  [
    // ":D", ";-)", ">:(", ":'v"; neither "3:0" nor a drive or an address
    String.raw`(?<![\p{N}:;=/]|\b[A-Z])>?(?::|[;=](?!3))['’]?[-^]?(?:[()[\]/\\|3]+|[DPpOocv]+)(?![\p{L}\p{N}/\\=])`,
    String.raw`(?<!\S)[Dc]:(?=\s*$)`,
    // "o_O", "T_T", "-.-", ">_<"
    String.raw`(?<![\p{L}\p{N}_.])(?:[oO][_.]+[oO]|([TtQqUuXx;^-])[_.]+\1|>[_.]+<)(?![\p{L}\p{N}_.])`,
    String.raw`</?3+(?!\p{N})`,
    // "(´・ω・`)", "m(_ _)m", "ヽ(^o^)ノ"
    `(?<![a-z])[mbdoヽヾ＼╰┐]?[(（]${JAPANESE}[)）][mbdoノﾉ／╯┌/]?(?![a-z])`,
    String.raw`¯\\_\(ツ\)_/¯`,
  ].join('|'),
  'gu',
);
