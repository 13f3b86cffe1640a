/*
 * Holds the words for months, weekdays, halves of the day and day suffixes of the built-in
 * languages, and picks single words out of them. A caller first gets a language by its code from
 * dt_find_language, then asks that entry's word() for one word of a list. Each list is one literal
 * that is split at its blanks on demand, so nothing is allocated or set up. The entries and the
 * views handed out refer to constant data that lives as long as the program.
 */
#include "system/dates/dtwords.h"

#include <algorithm>

namespace zalvor {

namespace {

// The six strings of an entry stand in the order of dt_list, because word() uses the enumerator as
// an index: swapping two gives wrong words without an error. A word can't contain a blank, and two
// blanks in a row would make an empty word that shifts the ones after it. The order of the entries
// is free, as the search is linear.
constexpr dt_language languages[] = {
    {U"da",
     {U"januar februar marts april maj juni juli august september oktober november december",
      U"jan feb mar apr maj jun jul aug sep okt nov dec", U"søndag mandag tirsdag onsdag torsdag fredag lørdag",
      U"sø ma ti on to fr lø", U"", U"."}},
    {U"de",
     {U"Januar Februar März April Mai Juni Juli August September Oktober November Dezember",
      U"Jan Feb Mrz Apr Mai Jun Jul Aug Sep Okt Nov Dez",
      U"Sonntag Montag Dienstag Mittwoch Donnerstag Freitag Samstag", U"So Mo Di Mi Do Fr Sa", U"", U"."}},
    {U"el",
     {U"Ιανουάριος Φεβρουάριος Μάρτιος Απρίλιος Μάιος Ιούνιος Ιούλιος Αύγουστος Σεπτέμβριος Οκτώβριος Νοέμβριος "
      U"Δεκέμβριος",
      U"Ιαν Φεβ Μαρ Απρ Μαϊ Ιουν Ιουλ Αυγ Σεπ Οκτ Νοε Δεκ", U"Κυριακή Δευτέρα Τρίτη Τετάρτη Πέμπτη Παρασκευή Σάββατο",
      U"Κυρ Δευ Τρι Τετ Πεμ Παρ Σαβ", U"μμ πμ", U"η "}},
    {U"en",
     {U"January February March April May June July August September October November December",
      U"Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec", U"Sunday Monday Tuesday Wednesday Thursday Friday Saturday",
      U"Sun Mon Tue Wed Thu Fri Sat", U"pm am",
      U"st nd rd th th th th th th th th th th th th th th th th th st nd rd th th th th th th th st"}},
    {U"es",
     {U"enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre",
      U"ene. feb. mar. abr. may. jun. jul. ago. sep. oct. nov. dic.",
      U"domingo lunes martes miércoles jueves viernes sábado", U"do. lu. ma. mi. ju. vi. sá.", U"", U""}},
    {U"fi",
     {U"tammikuu helmikuu maaliskuu huhtikuu toukokuu kesäkuu heinäkuu elokuu syyskuu lokakuu marraskuu joulukuu",
      U"tammi helmi maalis huhti touko kesä heinä elo syys loka marras joulu",
      U"sunnuntai maanantai tiistai keskiviikko torstai perjantai lauantai", U"su ma ti ke to pe la", U"ip. ap.",
      U"."}},
    {U"fr",
     {U"janvier février mars avril mai juin juillet août septembre octobre novembre décembre",
      U"janv. févr. mars avr. mai juin juil. août sept. oct. nov. déc.",
      U"dimanche lundi mardi mercredi jeudi vendredi samedi", U"dim. lun. mar. mer. jeu. ven. sam.", U"", U"er "}},
    {U"it",
     {U"gennaio febbraio marzo aprile maggio giugno luglio agosto settembre ottobre novembre dicembre",
      U"gen feb mar apr mag giu lug ago set ott nov dic", U"domenica lunedì martedì mercoledì giovedì venerdì sabato",
      U"dom lun mar mer gio ven sab", U"", U"o "}},
    {U"ja",
     {U"1月 2月 3月 4月 5月 6月 7月 8月 9月 10月 11月 12月", U"1月 2月 3月 4月 5月 6月 7月 8月 9月 10月 11月 12月",
      U"日曜日 月曜日 火曜日 水曜日 木曜日 金曜日 土曜日", U"日 月 火 水 木 金 土", U"午後 午前", U""}},
    {U"nb",
     {U"januar februar mars april mai juni juli august september oktober november desember",
      U"jan feb mar apr mai jun jul aug sep okt nov des", U"søndag mandag tirsdag onsdag torsdag fredag lørdag",
      U"søn. man. tir. ons. tor. fre. lør.", U"p.m. a.m.", U"."}},
    {U"nl",
     {U"januari februari maart april mei juni juli augustus september oktober november december",
      U"jan feb mrt apr mei jun jul aug sep okt nov dec", U"zondag maandag dinsdag woensdag donderdag vrijdag zaterdag",
      U"zo ma di wo do vr za", U"", U""}},
    {U"nn",
     {U"januar februar mars april mai juni juli august september oktober november desember",
      U"jan feb mar apr mai jun jul aug sep okt nov des", U"søndag måndag tysdag onsdag torsdag fredag laurdag",
      U"sø. må. ty. on. to. fr. la.", U"e.m. f.m.", U"."}},
    {U"pl", // without accents on purpose
     {U"styczen luty marzec kwiecien maj czerwiec lipiec sierpien wrzesien pazdziernik listopad grudzien",
      U"sty lut mar kwi maj cze lip sie wrz paz lis gru", U"niedziela poniedzialek wtorek sroda czwartek piatek sobota",
      U"niedz. pon. wt. sr. czw. pt. sob.", U"pm am", U""}},
    {U"pt",
     {U"janeiro fevereiro março abril maio junho julho agosto setembro outubro novembro dezembro",
      U"jan fev mar abr mai jun jul ago set out nov dez",
      U"domingo segunda-feira terça-feira quarta-feira quinta-feira sexta-feira sábado", U"dom seg ter qua qui sex sáb",
      U"", U""}},
    {U"ru",
     {U"январь февраль март апрель май июнь июль август сентябрь октябрь ноябрь декабрь",
      U"янв фев мар апр май июн июл авг сен окт ноя дек",
      U"воскресенье понедельник вторник среда четверг пятница суббота", U"Вс Пн Вт Ср Чт Пт Сб", U"", U""}},
    {U"sv",
     {U"januari februari mars april maj juni juli augusti september oktober november december",
      U"jan feb mar apr maj jun jul aug sep okt nov dec", U"söndag måndag tisdag onsdag torsdag fredag lördag",
      U"sön mån tis ons tor fre lör", U"", U""}},
    {U"zh",
     {U"一月 二月 三月 四月 五月 六月 七月 八月 九月 十月 十一月 十二月",
      U"1月 2月 3月 4月 5月 6月 7月 8月 9月 10月 11月 12月", U"星期日 星期一 星期二 星期三 星期四 星期五 星期六",
      U"周日 周一 周二 周三 周四 周五 周六", U"下午 上午", U""}},
};

} // namespace

// The code must match exactly, so `en` is found but `EN` is not.
const dt_language* dt_find_language(std::u32string_view code) {
    const auto found = std::ranges::find(languages, code, &dt_language::code);
    // An iterator of a plain array is a pointer, so a hit is returned as it is; only the end has
    // to become null.
    return found == std::end(languages) ? nullptr : found;
}

// The index counts from 0: in the English ordinals, 1 skips `st` and gives `nd`. A list of one
// word, such as `.`, gives that word for each index. The French `er ` ends in a blank, so 0 gives
// `er` and everything from 1 on gives empty text.
std::u32string_view dt_language::word(dt_list list, unsigned index) const {
    std::u32string_view rest = lists[unsigned(list)];
    // Each pass cuts off one word and its blank. If no blank is left the loop ends early, which is
    // how the last word serves any larger index.
    for (std::size_t blank; index > 0 && (blank = rest.find(U' ')) != rest.npos; --index) rest.remove_prefix(blank + 1);
    // For the last word find gives npos, and substr then takes the whole rest, which may be empty.
    return rest.substr(0, rest.find(U' '));
}

} // namespace zalvor
