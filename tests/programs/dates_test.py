"""⎕DT and the date patterns against Python's calendar, over the years 1 to 4000."""
import json
import random
from datetime import datetime, timedelta
from fractions import Fraction

from harness import ProgramTest

DAY = 86400
EPOCHS = {  # code: epoch, seconds in a unit, whether it may be negative
    1: (datetime(1899, 12, 31), DAY, True), 2: (datetime(1970, 1, 1), Fraction(1, 60), True),
    10: (datetime(2000, 1, 1), Fraction(1, 10**9), True), 11: (datetime(2024, 1, 1), Fraction(1, 1000), True),
    12: (datetime(1970, 1, 1), Fraction(1, 1000), True), 13: (datetime(1970, 1, 1), DAY, True),
    14: (datetime(2001, 1, 1), Fraction(1, 1000), True), 20: (datetime(1970, 1, 1), 1, True),
    31: (datetime(1601, 1, 1), Fraction(1, 10**7), False), 32: (datetime(1, 1, 1), Fraction(1, 10**7), False),
    41: (datetime(1904, 1, 1), DAY, False), 42: (datetime(1960, 1, 1), Fraction(1, 1000), True),
    43: (datetime(1582, 10, 14), 1, False), 44: (datetime(1960, 1, 1), 1, True),
    51: (datetime(1800, 1, 1), DAY, False), 52: (datetime(1858, 11, 16, 12), DAY, True),
    53: (datetime(1858, 11, 17), DAY, True), 54: (datetime(1899, 12, 31, 12), DAY, True),
    55: (datetime(1950, 1, 1), DAY, True), 56: (datetime(1958, 1, 1), DAY, True),
    9998: (datetime(1970, 1, 1, 12), 1, True),
}


def seconds(span):
    return span.days * DAY + span.seconds


def clock(t):
    return [t.hour, t.minute, t.second]


def digits(*fields):
    return int("".join(f"{field:02}" for field in fields))


def forms(t):
    """What each code makes of a time, where it has a value."""
    date = [t.year, t.month, t.day]
    values = {code: seconds(t - epoch) / Fraction(unit) for code, (epoch, unit, signed) in EPOCHS.items()
              if signed or t >= epoch}
    values |= {50: values[52] + 2400000, 60: Fraction(digits(*date, *clock(t)), 10**6), 61: digits(*date, *clock(t)),
               -2: date + clock(t) + [0], -3: date + clock(t) + [0], -20: [digits(*date), digits(*clock(t))],
               -10: [t.year, t.timetuple().tm_yday, *clock(t), 0], -11: [*t.isocalendar(), *clock(t), 0]}
    if t >= datetime(1900, 3, 1):
        values |= {33: values[1] + 1, 40: values[1] + 1, -30: [int(values[1]), *clock(t)]}
    if 1980 <= t.year <= 2099 and t.second % 2 == 0:
        values[30] = t.year - 1980 << 25 | t.month << 21 | t.day << 16 | t.hour << 11 | t.minute << 5 | t.second // 2
    return values


def sample():
    chance, first, last = random.Random(1), datetime(1, 1, 1), datetime(4000, 2, 28, 23, 59, 59)
    times = [first, last] + [first + timedelta(seconds=chance.randrange(seconds(last - first))) for _ in range(1500)]
    return times + [datetime(year, 1, 1) + timedelta(day) for year in range(1995, 2025) for day in range(-4, 4)]


class Dates(ProgramTest):
    def answers(self, times, expressions):
        (self.folder / "stamps").write_text(json.dumps([[t.year, t.month, t.day, *clock(t), 0] for t in times]))
        lines = ["stamps←⎕JSON⊃⎕NGET'stamps'"] + [f"{{⎕FR←1287 ⋄ ⎕PP←34 ⋄ 1⎕JSON ⍵}}{e}" for e in expressions]
        output = self.run_script("\n".join(lines)).replace("\n      ", "")
        return [json.loads(line, parse_float=Fraction) for line in output.splitlines()]

    def test_every_code_there_and_back(self):
        known = {t: forms(t) for t in sample()}
        for code in {code for values in known.values() for code in values}:
            times = [t for t in known if code in known[t]]
            with self.subTest(code=code):
                there, back = self.answers(times, [f"there←{code}⎕DT stamps".replace("-", "¯"),
                                                   f"stamps≡{code} ¯1⎕DT there".replace("-", "¯")])
                self.assertEqual(back, 1)
                for t, value in zip(times, there, strict=True):
                    if isinstance(value, Fraction):
                        self.assertLess(abs(value - known[t][code]), Fraction(1, 10**9), t)
                    else:
                        self.assertEqual(value, known[t][code], t)

    def test_every_day_follows_the_one_before(self):
        self.assertEqual(self.run_script("""
            days←(⊃1⎕DT⊂1 1 1)+¯1+⍳1460590
            ⎕←{days≡⍵ 1⎕DT ⍵⎕DT days}¨¯20 ¯11
            ⎕←+/229=10000|⊃¨¯20⎕DT days""", "MAXWS=1G").split(), ["1", "1", "969"])  # so many leap years

    def test_patterns(self):
        times = sample()
        texts, = self.answers(times, ["'%ISO% Dddd Ddd Mmmm Mmm d yy WWWW ww YY tt PP'(1200⌶)1⎕DT stamps"])
        self.assertEqual(texts, [t.isoformat() + t.strftime(" %A %a %B %b %u %j %4G %V %y %I %p") for t in times])

    def test_languages(self):
        saturday_in_december = {
            "da": "lørdag lø december dec 1.", "de": "Samstag Sa Dezember Dez 1.", "el": "Σάββατο Σαβ Δεκέμβριος Δεκ 1η πμ",
            "en": "Saturday Sat December Dec 1st am", "es": "sábado sá. diciembre dic. 1",
            "fi": "lauantai la joulukuu joulu 1. ap.", "fr": "samedi sam. décembre déc. 1er",
            "it": "sabato sab dicembre dic 1o", "ja": "土曜日 土 12月 12月 1 午前", "nb": "lørdag lør. desember des 1. a.m.",
            "nl": "zaterdag za december dec 1", "nn": "laurdag la. desember des 1. f.m.",
            "pl": "sobota sob. grudzien gru 1 am", "pt": "sábado sáb dezembro dez 1", "ru": "суббота Сб декабрь дек 1",
            "sv": "lördag lör december dec 1", "zh": "星期六 周六 十二月 12月 1 上午"}
        texts = self.answers([datetime(2018, 12, 1)], [f"⊃'__{language}___ddd _dd _mmm _mm D_o _p'(1200⌶)1⎕DT stamps"
                                                       for language in saturday_in_december])
        self.assertEqual([text.strip() for text in texts], list(saturday_in_december.values()))

    def test_a_session_hears_of_another_time_zone(self):
        self.assertEqual(self.run_script("""
'set'⎕NA'I4 libc.so.6|setenv <0T1 <0T1 I4' ⋄ hours←{⌊0.5+24×-/1 ⎕DT'JZ'}
⎕←hours 0 ⋄ {}set'TZ' 'ABC-5' 1 ⋄ {}⎕DL 1.1 ⋄ ⎕←hours 0
""", env={"TZ": "UTC0"}), "0\n5\n")
