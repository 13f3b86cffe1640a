"""Random trials: which ones run, for how long, and the shortest list of steps that still fails.

`SECONDS=3600 FIRST=1000 python3 -m unittest slips_test`, in this folder, goes on for an hour with other ones."""
import itertools
import os
import random
import resource
import time

from harness import DUMP_SETTING, PATIENCE, ProgramTest

FIRST = int(os.environ.get("FIRST", 0))
SHORTENING = 120  # seconds: what takes long to fail can't be tried a thousand times


def lives(seconds=30):
    """A random generator for each life, with its number, until the time is over."""
    end = time.monotonic() + float(os.environ.get("SECONDS", seconds))
    for number in itertools.count(FIRST):
        if time.monotonic() > end:
            return
        yield number, random.Random(number)


def shortest(steps, fails):
    """The steps without those that the failure doesn't need, as far as there is time to find out. `fails` is asked for ever
    shorter lists."""
    size, end = len(steps) // 2, time.monotonic() + SHORTENING
    while size:
        start = 0
        while start < len(steps) and time.monotonic() < end:
            fewer = steps[:start] + steps[start + size:]
            if fails(fewer):
                steps = fewer
            else:
                start += size
        size //= 2
    return steps


class ComparedLives(ProgramTest):
    """Random programs that print the same on each road through the interpreter, and leave nothing in memory."""
    ROADS = []  # for each what `script` is told, and the session's environment
    AT_ONCE = 100  # programs in a session
    CHECK_HEAP = "-Dw"  # after each line: an array that a call has left in memory ends the session
    MARK = "program number "

    def steps(self, seed):
        """What a program consists of."""
        raise NotImplementedError

    def script(self, steps, how):
        """The lines that are typed for it."""
        raise NotImplementedError

    def outputs(self, programs):
        """What each program prints on each road. One that never ends is stopped, however slow the machine is."""
        seconds = 2 + len(programs) // 10
        sessions = [self.start(
            self.CHECK_HEAP, DUMP_SETTING, "MAXWS=256M", "DEFAULT_PW=200", env=env,
            preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_CPU, (seconds, seconds))) for _, env in self.ROADS]
        texts = ["".join(f"'{self.MARK}'\n{self.script(steps, how)}" for steps in programs) for how, _ in self.ROADS]
        answers = [session.communicate(text, timeout=PATIENCE)[0] for session, text in zip(sessions, texts)]
        return itertools.zip_longest(*(answer.split(self.MARK)[1:] for answer in answers))

    @staticmethod
    def agree(answers):
        """Not if it breaks the session everywhere."""
        return len({*answers}) == 1 and "Syserror" not in answers[0]

    def compare_lives(self, *seconds):
        for number, _ in lives(*seconds):
            programs = [self.steps(seed) for seed in range(number * self.AT_ONCE, (number + 1) * self.AT_ONCE)]
            while programs:  # none is left out behind one that was stopped
                outputs = list(self.outputs(programs))
                self.assertTrue(outputs, "no session has begun")
                for steps, answers in zip(programs, outputs):
                    self.check_same(number, steps, answers)
                programs = programs[len(outputs):]

    def check_same(self, number, steps, answers):
        if not self.agree(answers):
            steps = shortest(steps, lambda fewer: not all(map(self.agree, self.outputs([fewer]))))
            [answers] = self.outputs([steps])
            self.fail("\n".join([f"life {number}", self.script(steps, self.ROADS[-1][0]), *map(str, answers)]))
