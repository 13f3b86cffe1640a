// The search field in the head of each page. The pages are files, which may not read others: so the index of all texts,
// `sections`, is a script, too.
const most_shown = 15, before = 60, behind = 150; // sections; characters around what was found
const worth = { heading: 12, everyday: 20, page: 4, text: 1 }, symbol_worth = 3;
const idle = new Set(("a after am an and any are as at be by can could did do does don't for from get had has have how i " +
    "i'm if in is it its know make me my need of on or put see should so some something that the their there this to use " +
    "want was way what what's when where which while why will with without you your").split(" "));

const field = document.getElementById("search"), answers = document.getElementById("found");
// "StatusBar" is found as "status bar", too, and "APLVersion" as "apl version".
const parted = text => text.replace(/(?<=\p{Ll})(?=\p{Lu})|(?<=\p{Lu})(?=\p{Lu}\p{Ll})/gu, " ");
const joined_up = text => text.replace(/(?<=\p{L})-(?=\p{L})/gu, ""); // "multi-line" as "multiline"
const telling_words = text => text.split(/\s+/).filter(word => word && !idle.has(word));
const texts = sections.map(([place, title, page, everyday, text]) => {
    const phrases = [...new Set([everyday, joined_up(everyday)].flatMap(words => words.split(", ")))]
        .map(phrase => [phrase, telling_words(phrase).length || 1]);
    return { place, title, heading: title + " | " + parted(title), page, phrases, text };
});

// "sorting", "sorted" and "sorts" are found as "sort", and each spelling finds the others. A word is found at its
// beginning, a name such as ⎕DT anywhere; they are worth more where they stand alone: "undo" is less in "undocked".
// A symbol counts only where it stands alone, since every example is full of them.
const spellings = [[/colou?r/, "colou?r"], [/cent(re|er)/, "cent(?:re|er)"], [/gr[ae]y/, "gr[ae]y"], [/i[sz]e$/, "i[sz]e"],
    [/(?<=..)(?:ie?|y)$/, "(?:y|ie?)"], // "copy", "copies", "copied"
    // and what others call it
    [/^element$/, "(?:element|item)"], [/^string$/, "(?:string|text)"], [/^remov(e?)$/, "(?:remov|delet)$1"],
    [/^director.*/, "(?:director|folder)"]];

function sources_of(word) {
    const root = word.replace(/(?<=[aeiouy].*)(?<=...)(?:(?<=s|x|ch|sh)es|(?<!s)s|ing|(?<!e)ed)$/, "")
        .replace(/([bdgmnprt])\1$/, "$1");
    const plain = root.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
    const exact = spellings.reduce((text, [any, all]) => text.replace(any, all), plain);
    if (/^[\p{L}\d]/u.test(word)) {
        const start = "(?<![\\p{L}\\d])", last = /[a-z]$/.test(root) ? root.at(-1) + "?" : ""; // "stop", "stopped"
        return [`${start}${exact}\\p{L}*`, `${start}${exact}(?:e?s|d|r|${last}(?:ed|er|ing))?(?!\\p{L})`];
    }
    const alone = `(?<![^\\s,])${exact}(?![^\\s,])`;
    return [/\p{L}/u.test(word) ? exact : alone, alone];
}

// A word that stands nowhere is taken for the usual one that differs in one letter, or in the order of two.
const everything = texts.map(one => [one.heading, ...one.phrases.flat(), one.text].join(" ")).join("\n").toLowerCase();

function meant_by(word) {
    const method = /\.(\p{L}+)$/u.exec(word); // "list.append" asks for append
    if (!method && !/^\p{L}{4,30}$/u.test(word) || new RegExp(sources_of(word)[0], "iu").test(everything)) return word;
    if (method) return new RegExp(`\\b${method[1]}\\b`).test(everything) ? method[1] : word; // "example.com" for nothing
    const near = [...word].flatMap((letter, i) => {
        const [before, behind] = [word.slice(0, i), word.slice(i + 1)];
        return [before + behind, before + "\\p{L}" + behind, before + "\\p{L}" + letter + behind,
            before + behind.slice(0, 1) + letter + behind.slice(1)];
    });
    const times = {};
    for (const [found] of everything.matchAll(new RegExp(`(?<!\\p{L})(?:${near.join("|")}|${word}\\p{L})(?!\\p{L})`, "gu")))
        times[found] = (times[found] || 0) + 1;
    return Object.keys(times).sort((a, b) => times[b] - times[a])[0] || word;
}

const pattern_of = ([anywhere, alone], size = 1) =>
    ({ anywhere: new RegExp(anywhere, "iu"), alone: new RegExp(alone, "iu"), size }); // of so many words

// What stands together in the question counts once more where it does so in a text: each two words, with or without idle
// ones between them, and the whole question.
const gap = `(?:\\s+(?:${[...idle].join("|")}))*\\s+`;
const joined = (sources, between) => [0, 1].map(kind => sources.map(source => source[kind]).join(between));
const pairs_of = sources => sources.slice(1).map((next, i) => joined([sources[i], next], gap));

const value_in = (text, pattern) => !pattern.anywhere.test(text) ? 0 : pattern.alone.test(text) ? 1 : 0.5;

// A single word of a long phrase says little: "text" alone doesn't ask for "wrap text in a cell". But who asks for all
// words of a phrase means it.
const value_among = (phrases, pattern, asked) => Math.max(...phrases.map(([phrase, size]) =>
    value_in(phrase, pattern) * Math.sqrt(asked.has(phrase) ? size : Math.min(1, pattern.size / size))));

const mark_of = (one, pattern, asked) => worth.everyday * value_among(one.phrases, pattern, asked) +
    ["heading", "page", "text"].reduce((sum, part) => sum + worth[part] * value_in(one[part], pattern), 0);

// The fewer sections have a word, the more it counts; and those that have all words come before those that lack some.
function sections_with(words, together) { // the best first
    const marks = texts.map(() => 0), known = texts.map(() => 0);
    const is_word = word => words.some(pattern => pattern.alone.test(word));
    const asked = new Set(texts.flatMap(one => one.phrases.map(([phrase]) => phrase))
        .filter(phrase => telling_words(phrase).every(is_word)));
    for (const pattern of [...words, ...together]) {
        const found = texts.map(one => mark_of(one, pattern, asked));
        const is_symbol = pattern.anywhere.source === pattern.alone.source;
        const rarity = Math.log(texts.length / (1 + found.filter(Boolean).length)) * (is_symbol ? symbol_worth : 1);
        found.forEach((mark, i) => {
            marks[i] += mark && (mark + worth.heading) * rarity;
            if (words.includes(pattern)) known[i] += Math.min(1, mark / worth.heading);
        });
    }
    return texts.map((one, i) => [marks[i] * (1 + known[i]), one]).filter(([mark]) => mark > 0).sort((a, b) => b[0] - a[0])
        .slice(0, most_shown).map(([, one]) => one);
}

function element(kind, text, parent) {
    const made = parent.appendChild(document.createElement(kind));
    made.textContent = text;
    return made;
}

function show(one, words) {
    const link = element("a", "", answers);
    link.href = one.place;
    element("b", one.title, link);
    if (one.page !== one.title) element("small", one.page, link);
    const first = words.map(pattern => pattern.anywhere.exec(one.text)).find(Boolean), at = first ? first.index : 0;
    const start = at > before ? one.text.indexOf(" ", at - before) + 1 : 0;
    const line = element("span", one.text.slice(start, at), link);
    if (first) element("mark", first[0], line);
    line.append(one.text.slice(at + (first ? first[0].length : 0), at + behind));
}

function search() {
    const question = field.value.toLowerCase().replace(/\bdoes (.*) mean\b/, "$1") // a mean is also an average,
        .replace(/\bdifference between (?=[^\p{L}\d])/u, "") // and dates have a difference, unlike signs;
        .replace(/\bdot ?net\b/, ".net")
        .replace(/\((?<=\p{L}\d*\()(?:[^()]|\([^()]*\))*\)/gu, "") // "range(10)" asks for range
        .replace(/\btype (?:the )?[^\p{L}\d\s]+(?!\S)/u, "type symbols") // "type ⍵"
        .replace(/\b(for|while)(?=[- ]loop)/, ":$&") // which are idle elsewhere
        .replace(/(-|\b\d{1,3}\s*[-+*×]\s*)\d{1,3}(\s*[-+*×]\s*\d{1,3})+\b/, "3-1-1") // -3+2 asks for the order
        .replace(/(?<=^|\s)\d+\s*\*\s*\d+(?=\s|$)/, "*"); // and 2*3 for the star
    const asked = question.split(/\s+/).filter(Boolean).map(word => word
        .replace(/^"|^¯(?=\d)|(?<=[^,:?!"])[,:?!"]+$/g, "").replace(/(?<=\p{L})['’]s$/u, "") // "today's"
        .replace(/^\((?=[\p{L}⎕])|(?<=^\(?[^()]*\p{L})\)$/gu, "")); // "(⎕FHOLD)", but not ")SAVE" or "(+/x)"
    const typed = asked.map(meant_by);
    const telling = typed.filter(word => !idle.has(word)), sources = (telling.length ? telling : typed).map(sources_of);
    const whole = pattern_of(joined(typed.map(sources_of), "\\s+"), sources.length);
    const words = sources.map(source => pattern_of(source));
    const together = [...pairs_of(sources).map(pair => pattern_of(pair, 2)), whole];
    answers.replaceChildren();
    answers.hidden = !typed.length;
    if (!typed.length) return;
    const found = sections_with(words, together);
    if (typed.some((word, i) => word !== asked[i])) element("p", `Answers for "${typed.join(" ")}"`, answers);
    found.forEach(one => show(one, words));
    if (!found.length) element("a", "Nothing has these words. A to Z lists all names.", answers).href = "a-z.html";
}

function step(event) { // Enter opens the first answer, arrows lead from one to the next
    const stops = [field, ...answers.querySelectorAll("a")], at = stops.indexOf(document.activeElement);
    const next = { ArrowDown: stops[at + 1], ArrowUp: stops[at - 1] }[event.key];
    if (next) next.focus();
    else if (event.key === "Enter" && at === 0 && stops[1]) stops[1].click();
    else if (event.key === "Escape") answers.hidden = true;
    else return;
    event.preventDefault();
}

field.addEventListener("input", search);
field.addEventListener("focus", search);
for (const place of [field, answers]) place.addEventListener("keydown", step);
document.addEventListener("click", event => answers.hidden = event.target !== field);
