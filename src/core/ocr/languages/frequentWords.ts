/** The commonest short words of languages in Latin script, by which a text tells its own. */
const FREQUENT_WORDS = {
  fra: 'le la les des du de et est une en a dans pour pas sur au aux avec ce cette nous vous sont par plus se on qui à leur être dont ont',
  eng: 'the and of to is in that a for it with as on are be this by at from or not you we which has were their can will',
  deu: 'der die das und ist nicht den dem des ein eine einen einer zu mit von für auf im in sich auch werden wird bei sind als oder',
  spa: 'el la los las de del y en a o se es su sus una más pero fue cuando donde hay muy sin hasta puede porque otra',
  ita: 'il lo la gli le di del a i o in da della dei delle che è per non nel nella sono alla una dal anche più questo',
  por: 'o a os as de do da dos das em na e se um uma não ao é sua são foi pelo pela nos isso pode às seu',
  nld: 'de het een en van in is dat op te zijn voor met die niet aan er om ook als bij door naar wordt worden of',
  pol: 'i w na z się nie do że jest to o od po za przez dla jak są oraz ze ale czy lub który',
  ron: 'și în de la cu pe că nu din pentru care ale sau prin sunt mai fi unui unei lui fost poate acest',
  ces: 'a v se na je že s z do o to i jako pro by za od ve k po není jsou které',
  slk: 'a v sa na je že s z do o to aj ako pre by za od vo k po nie sú ktoré',
  hun: 'a az és hogy nem is egy de ez meg van volt csak vagy mint ki el még',
  fin: 'ja on ei se että oli ovat tai myös kun mutta hän joka sen ole niin kuin',
  swe: 'och i att det som en är av för på med den till inte har de om ett var från',
  dan: 'og i at det en er af til på med den for ikke der har de som et fra',
  nor: 'og i det er som en av til på med den for ikke har de å et fra ble',
  cat: 'el la els les de del i en a una per amb és dels als són aquest aquesta més',
  tur: 've bir bu da de için ile olarak olan çok daha gibi ne o ya kadar',
  hrv: 'i u je na se da za su od s ili koji što ne kao bi to iz',
  slv: 'in je v na se da za so z ki ne pa od ali kot bi tudi',
};

export const frequentWords: ReadonlyMap<string, ReadonlySet<string>> = new Map(
  Object.entries(FREQUENT_WORDS).map(([code, words]) => [code, new Set(words.split(' '))]),
);
