// The search field in the head of each page. The pages are files, which may not read others: so the index of all texts,
// `sections`, is a script, too.
const most_shown = 15, context = 70; // sections; characters on each side of what was found
const worth = { heading: 12, everyday: 20, page: 4, text: 1 };
const idle = new Set(("a an and are be by can do does for from get has have how i in is it its me my of on or that the " +
    "there this to use want what when where which why will with").split(" "));

const field = document.getElementById("search"), answers = document.getElementById("found");
const texts = sections.map(([place, heading, page, everyday, text]) => ({ place, heading, page, everyday, text }));

// "sorting", "sorted" and "sorts" are found as "sort". A word is found at its beginning, a symbol anywhere.
function pattern_of(word) {
    const root = word.replace(/(?<=[aeiouy].*)(?<=...)(?:(?<=s|x|ch|sh)es|(?<!s)s|ing|(?<!e)ed)$/, "")
        .replace(/([bdgmnprt])\1$/, "$1");
    const exact = root.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
    return new RegExp((/^[\p{L}\d]/u.test(word) ? "(?<![\\p{L}\\d])" : "") + exact + "(\\p{L}*)", "iu");
}

function value_in(text, pattern) { // "undo" is worth more in "undo" than in "undocked"
    const longest_ending = 3, found = pattern.exec(text);
    return !found ? 0 : found[1].length > longest_ending ? 0.5 : 1;
}

function sections_with(words) { // the best first
    const marks = texts.map(() => 0);
    for (const pattern of words) {
        const found = texts.map(one => Object.keys(worth).reduce((sum, part) =>
            sum + worth[part] * value_in(one[part], pattern), 0));
        const rarity = Math.log(texts.length / (1 + found.filter(Boolean).length));
        found.forEach((mark, i) => marks[i] += mark && (mark + worth.heading) * rarity);
    }
    return texts.map((one, i) => [marks[i], one]).filter(([mark]) => mark > 0).sort((a, b) => b[0] - a[0])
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
    element("b", one.heading, link);
    if (one.page !== one.heading) element("small", one.page, link);
    const first = words.map(pattern => pattern.exec(one.text)).find(Boolean), at = first ? first.index : 0;
    const start = at > context ? one.text.indexOf(" ", at - context) + 1 : 0;
    const line = element("span", one.text.slice(start, at), link);
    if (first) element("mark", first[0], line);
    line.append(one.text.slice(at + (first ? first[0].length : 0), at + context));
}

function search() {
    const question = field.value.toLowerCase().replace(/\bdoes (.*) mean\b/, "$1"); // a mean is also an average
    const typed = question.split(/[\s,?!]+/).filter(Boolean);
    const telling = typed.filter(word => !idle.has(word)), words = (telling.length ? telling : typed).map(pattern_of);
    answers.replaceChildren();
    answers.hidden = !typed.length;
    if (!typed.length) return;
    const found = sections_with(words);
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
