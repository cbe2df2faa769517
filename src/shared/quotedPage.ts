/** The start of a web page that the bot quotes in what it says, and its address: other bots have tokens in that. */
export const QUOTED_PAGE = /(\$\(\s*(?:urlfetch|customapi)[\s.])((?:\((?:[^()]|\([^()]*\))*\)|[^)])*)/gi;
