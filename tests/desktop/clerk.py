#!/usr/bin/env -S python3 -B
"""A clerk who works with the client and two editors at once, at random: clerk.py MANAGER SEED MINUTES [LOG]

Each letter is meant for one place. FAULT: it turned up elsewhere, or pressed something there. LOST: it is nowhere,
though nothing came between. TROUBLE: he could not go on as he wanted; look whether that is his own fault.
STEPS="news order" in the environment chooses what he does.
"""
import collections
import os
import pathlib
import random
import re
import shutil
import signal
import subprocess
import sys
import tempfile
import time

from stage import Stage, Trouble, soon, until

TOP = pathlib.Path(__file__).resolve().parents[2]
MANAGERS = {"openbox": "openbox", "xfwm4": "dbus-run-session xfwm4 --compositor=off", "metacity": "metacity",
            "icewm": "icewm"}
EDITORS = {"mousepad": "a.txt", "featherpad": "b.txt"}
# Each place has letters of its own. "y", "n", "g", "o" and blanks are used in all, as they press buttons in dialogs.
OWN = {"mousepad": "bdkm", "featherpad": "fjlr", "Desk field": "cpqs", "Desk text": "tuvw", "Letter field": "aehx",
       "Search field": "iz12", "Tool field": "3456"}
ACTIONS = "nothing letter letter search search question question message tool close focus".split()
FORMS = ("Question", "Message", "Search", "Tool", "Letter", "Desk")  # as they lie above each other


class Clerk:
    def __init__(self, stage, seed, log):
        self.stage, self.log, self.random = stage, log, random.Random(seed)
        self.hands = stage.hands
        self.editors = {}
        self.texts = {place: "" for place in OWN}
        self.hurried = collections.defaultdict(collections.Counter)  # letters that the client may drop
        self.meant = collections.Counter()  # what the server may hear
        self.disturbed = 0.0  # when something was last on its way
        self.step, self.letters, self.late = 0, 0, 0.0
        self.found = collections.Counter()
        self.start = time.monotonic()

    # --- Notes ---

    def note(self, text):
        self.log.write(f"{time.monotonic() - self.start:8.2f} {self.step} {text}\n")
        self.log.flush()

    def report(self, kind, text):
        self.found[kind] += 1
        self.note(f"{kind} {text}")
        picture = f"{self.log.name}.{self.step}.png"
        self.stage.run("import", "-window", "root", picture)
        print(f"{kind} {pathlib.Path(self.log.name).name} step {self.step}: {text}", flush=True)

    def maybe(self, chance):
        return self.random.random() < chance

    # --- Looking ---

    def forms(self):
        """The client's forms that can be seen."""
        found = self.stage.run("xdotool", "search", "--onlyvisible", "--name", f"^({'|'.join(FORMS)})$",
                               "getwindowname", "%@").split("\n")
        return [form for form in FORMS if form in found]

    def is_busy(self):
        return len(self.stage.heard("Desk go")) + len(self.stage.heard("Letter go")) > \
            len(self.stage.heard("Desk answers")) + len(self.stage.heard("Letter answers"))

    def is_hurried(self):
        """The client may drop what he types now."""
        return self.is_busy() or time.monotonic() < self.disturbed

    def program(self, name):
        return name if name in EDITORS else "client"

    # --- Going somewhere ---

    def go_to(self, window):
        """Brings the window to the front in one of the usual ways, and looks whether it has the keyboard."""
        for attempt in range(5):
            way = self.random.choice(("click", "click", "keys", "bar")) if attempt < 3 else "bar"
            self.note(f"to {window} by {way}")
            if way == "click":
                x, y = self.spot(window)
                if self.hands.under(x, y) == window:
                    self.hands.click(x, y)
                else:
                    way = "bar"
            if way == "keys" and self.hands.focus() != window:
                self.hands.press("Alt+Tab", rest=0.05)
            if way == "bar":
                self.stage.run("xdotool", "windowactivate", self.number(window))
            self.hands.rest(self.random.uniform(0.35, 0.6))
            if self.hands.noticed(0.2) == window == self.hands.focus():
                return True
        return False

    def spot(self, window, button="text"):
        """A point in the text of an editor, in the field of a form, or on a button of a box."""
        if window in ("Question", "Message"):
            size = self.stage.run("xdotool", "getwindowgeometry", "--shell", self.stage.window(window))
            width, height = (int(re.search(rf"{name}=(\d+)", size)[1]) for name in ("WIDTH", "HEIGHT"))
            left, top = self.stage.corner(window)
            x = {"left": -35, "right": 35}.get(button, 0)
            return left + width / 2 + x, top + (height - 24 if button != "text" else 50)
        if window not in EDITORS:
            return self.stage.spot(window, "field")
        left, top = self.hands.corner(self.editors[window])
        return left + 300, top + 180

    def number(self, window):
        """The number of the window, which may be minimised or on another workspace."""
        if window in EDITORS:
            return self.editors[window]
        found = self.stage.run("xdotool", "search", "--name", f"^{window}$").split()
        return next((number for number in found if "not" not in self.stage.run("xprop", "-id", number, "WM_STATE")), "0")

    # --- Typing ---

    def word(self, place):
        count = self.random.randint(2, 8)
        letters = [self.random.choice(OWN[place] if self.maybe(0.65) else "yngo") for _ in range(count)]
        letters[self.random.randrange(count)] = self.random.choice(OWN[place])
        return "".join(letters)

    def key(self, letter, place):
        """Presses a letter that is meant for this place."""
        wanted, now = self.program(place.split()[0]), self.hands.focus()
        if self.program(now) != wanted:
            self.report("FAULT", f"{now!r} has the keyboard when {letter!r} is typed for {place}")
        begin = time.monotonic()
        length = self.random.uniform(0.06, 0.15)
        if self.is_hurried():
            self.disturbed = max(self.disturbed, begin + 0.7)  # dropped until he pauses
            self.hurried[place][letter] += 1
        self.hands.press(letter, rest=0.025)
        self.letters += 1
        self.texts[place] += letter
        rest = length - (time.monotonic() - begin)
        self.late = max(self.late, -rest)
        time.sleep(max(rest, 0))

    def write(self, place, words, stops=lambda: False):
        """Writes words until another window has taken the keyboard, and he has noticed it. Says if he came to the
        end."""
        window = place.split()[0]
        for _ in range(words):
            may_miss = place not in EDITORS and self.is_hurried()
            word = self.word(place) + (self.random.choice("   \n") if place in EDITORS else " ")
            self.note(f"writes {word!r} into {place}")
            for letter in word:
                if self.hands.noticed() != window:
                    self.note(f"stops, as {self.hands.noticed()!r} is there")
                    self.hands.rest(0.8)
                    return False
                self.key(letter, place)
            if stops():
                break
            if self.maybe(0.2):
                pause = self.random.uniform(0.1, 1.5)
                self.hands.rest(pause)
                if pause > 0.8 and may_miss:
                    self.note("sees that his text is missing")
                    return False
        return True

    def edit(self, editor, words=0, stops=lambda: False):
        """Goes to an editor and writes there."""
        if not self.go_to(editor):
            return self.report("TROUBLE", f"{editor} does not come to the front, but {self.hands.focus()!r}")
        self.hands.press("Ctrl+End")
        self.write(editor, words or self.random.randint(4, 14), stops)
        self.check_editor(editor)

    def fill(self, place, words=0):
        """Clicks a field or the text of a form, and writes there."""
        form, part = place.split()
        x, y = self.stage.spot(form, part)
        if self.hands.under(x, y) != form and not self.go_to(form):
            return self.note(f"{form} is covered")
        self.note(f"clicks into {place}")
        if self.is_hurried():
            self.disturbed = max(self.disturbed, time.monotonic() + 1.1)  # the click may be dropped
        self.hands.click(x, y)
        self.hands.rest(self.random.uniform(0.35, 0.5))
        if self.hands.focus() != form:
            return self.note(f"{self.hands.focus()!r} is there instead of {form}")
        if len(self.texts[place]) > (20 if part == "field" else 200) and not self.is_hurried():
            self.hands.press("Ctrl+a", "Delete")
            self.texts[place] = ""
        else:
            self.hands.press("Ctrl+End")
        self.write(place, words or self.random.randint(1, 3))

    # --- Comparing ---

    def saved(self, editor):
        file = pathlib.Path(self.stage.folder.name, EDITORS[editor])
        return file.read_text(errors="replace") if file.exists() else ""

    def heard(self, place):
        """The text that the server has got last from the place."""
        lines = self.stage.heard(place)
        return lines[-1].removeprefix(place).replace("|", "\n").replace("\r", "").strip() if lines else ""

    def check_editor(self, editor):
        """Saves the text, and compares it."""
        if self.hands.focus() != editor:
            return
        self.hands.press("Ctrl+s")
        if not soon(lambda: self.saved(editor).rstrip("\n") == self.texts[editor].rstrip("\n"), 3):
            self.report("FAULT", f"{editor} has {self.saved(editor)!r} instead of {self.texts[editor]!r}")
        self.texts[editor] = self.saved(editor)  # featherpad adds an empty line
        if len(self.texts[editor]) > 300:
            self.hands.press("Ctrl+a", "Delete")
            self.texts[editor] = ""

    def check_form(self, form):
        """Presses the button of a form, which sends its texts, and compares them."""
        if self.is_busy() or not self.press(form, "nothing", 0):
            return
        self.stage.answered(form)
        time.sleep(0.2)
        for place in OWN:
            if not place.startswith(form + " "):
                continue
            got = self.heard(place)
            has, wanted = (collections.Counter(re.sub(r"\s", "", text)) for text in (got, self.texts[place]))
            if more := has - wanted:
                self.report("FAULT", f"{place} has {''.join(more.elements())!r} too much: {got!r} instead of "
                                     f"{self.texts[place]!r}")
            elif less := wanted - has - self.hurried[place]:
                self.report("LOST", f"{place} has {got!r} instead of {self.texts[place]!r}, without "
                                    f"{''.join(less.elements())!r}")
            elif wanted - has:
                self.note(f"{place} lacks {''.join((wanted - has).elements())!r}, which was dropped")
            self.texts[place] = got + " " * bool(got)
            self.hurried[place].clear()

    def check_server(self):
        """The server must not hear of anything that the clerk has not pressed."""
        for event in ("Desk go", "Letter go", "Search go", "Tool go", "Question yes", "Question no", "Message read",
                      "Letter closes", "Search closes", "Tool closes"):
            if (heard := len(self.stage.heard(event))) > self.meant[event]:
                self.report("FAULT", f"{event!r} was heard {heard} times instead of {self.meant[event]}")
            self.meant[event] = heard
        if self.stage.client.poll() is not None:
            self.report("FAULT", f"the client has ended with {self.stage.client.returncode}")
            raise Trouble("the client has ended")

    # --- Buttons ---

    def press(self, form, action, after):
        """Presses the button of a form, and says if the server has heard it."""
        self.stage.plan(action, after, form)
        event = f"{form} go"
        for _ in range(3):
            count = len(self.stage.heard(event))
            x, y = self.stage.spot(form, "button")
            if self.hands.under(x, y) != form and not self.go_to(form):
                return False
            self.meant[event] = count + 1
            if self.maybe(0.3) and self.hands.focus() == form:
                self.hands.press("Alt+g")
            else:
                self.hands.click(x, y)
            if soon(lambda: len(self.stage.heard(event)) > count, 1.5):
                self.note(f"pressed the button of {form}: {action} after {after:.1f} s")
                self.disturbed = max(self.disturbed, time.monotonic() + after + (action != "nothing"))
                return True
        self.report("TROUBLE", f"the button of {form} does nothing")
        return False

    def answer(self, box):
        """Answers a question or message, by keys or the mouse."""
        choices = {"y": "Question yes", "n": "Question no", " ": "Question yes", "\n": "Question yes",
                   "left button": "Question yes", "right button": "Question no"} if box == "Question" else \
            {" ": "Message read", "\n": "Message read", "middle button": "Message read"}
        key = self.random.choice(list(choices))
        event = choices[key]
        opens = event == "Question yes" and "Letter" not in self.forms() and self.maybe(0.6)
        if opens:
            self.stage.plan("letter", 0, "Question")
        for _ in range(4):
            if not self.go_to(box):
                return self.report("TROUBLE", f"{box} does not come to the front, but {self.hands.focus()!r}")
            self.hands.rest(self.random.uniform(0.5, 1))  # reads it
            self.meant[event] = len(self.stage.heard(event)) + 1
            if "button" in key:
                self.hands.click(*self.spot(box, key.split()[0]))
            else:
                self.hands.press(key)
            if soon(lambda: self.hands.focus() != box, 1.5):
                break
        else:
            return self.report("TROUBLE", f"{box} takes no {key!r}")
        self.note(f"answered {box} with {key!r}")
        if opens and soon(lambda: self.hands.focus() == "Letter"):
            self.hands.rest(self.random.uniform(0, 0.5))
            self.hands.seen.clear()
            self.hands.focus()
            self.disturbed = 0
            self.write("Letter field", 1)
            self.check_form("Letter")

    def tidy(self, all_of_them=False):
        """Answers dialogs, and works in the forms that have come."""
        for form in {"Letter", "Search", "Tool"} - set(self.forms()):
            self.texts[f"{form} field"] = ""
        for form in self.forms():
            if form in ("Question", "Message"):
                self.answer(form)
            elif form != "Desk" and (all_of_them or form == "Search" or self.maybe(0.3)):
                if self.maybe(0.7) and form != "Tool":
                    self.fill(f"{form} field")
                    self.check_form(form)
                self.close(form)

    def close(self, form):
        for _ in range(3):
            if not self.go_to(form):
                return self.report("TROUBLE", f"{form} does not come to the front, but {self.hands.focus()!r}")
            self.meant[f"{form} closes"] = len(self.stage.heard(f"{form} closes")) + 1
            self.hands.press("Escape" if form == "Search" and self.maybe(0.5) else "Alt+F4")
            if soon(lambda: form not in self.forms(), 2):
                self.texts[f"{form} field"] = ""
                return self.note(f"closed {form}")
        return self.report("TROUBLE", f"{form} does not close")

    # --- Steps ---

    def work(self):
        """Writes into an editor or the desk."""
        place = self.random.choice(("mousepad", "featherpad", "Desk field", "Desk text"))
        if place in EDITORS:
            self.edit(place)
        else:
            self.fill(place)
            if self.maybe(0.5):
                self.check_form("Desk")

    def order(self):
        """Presses the button, and works elsewhere until the answer is there."""
        action, after = self.random.choice(ACTIONS), self.random.uniform(0, 4)
        if action in ("letter", "tool") and action.title() in self.forms() or \
                action in ("close", "tool") and "Letter" not in self.forms():
            action = "question"
        if not self.press("Desk", action, after):
            return
        self.hands.rest(self.random.uniform(0, 1))
        if self.maybe(0.2):
            self.fill(self.random.choice(("Desk field", "Desk text")))
        end = time.monotonic() + after + self.random.uniform(0, 2)
        while self.is_busy() or time.monotonic() < end:
            self.edit(self.random.choice(list(EDITORS)), 12, lambda: time.monotonic() > end)
        self.disturbed = time.monotonic() + 0.7
        if action == "focus":  # selects the text, so what he types replaces it
            self.hurried["Desk text"].update(self.texts["Desk text"])

    def news(self):
        """Something comes unasked while he writes."""
        action, after = self.random.choice(("letter", "search", "question", "message")), self.random.uniform(0.2, 4)
        if action == "letter" and "Letter" in self.forms():
            action = "search"
        self.note(f"soon comes a {action}")
        self.stage.plan(action, after, "News")
        self.disturbed = time.monotonic() + after + 1.5
        while time.monotonic() < self.disturbed:
            place = self.random.choice(("mousepad", "featherpad", "Desk field", "Desk text"))
            if place in EDITORS:
                self.edit(place, 5)
            elif {"Question", "Message", "Search"} & set(self.forms()):
                break
            else:
                self.fill(place)

    def behind(self):
        """Clicks the desk behind a modal form, which leads to the form."""
        if not self.press("Desk", "search", 0) or not soon(lambda: "Search" in self.forms()):
            return
        self.hands.rest(0.5)
        if self.maybe(0.6):
            self.edit(self.random.choice(list(EDITORS)), 2)
        x, y = self.stage.spot("Desk", "text")
        if self.hands.under(x, y) == "Desk":
            self.hands.click(x, y)
            if not soon(lambda: self.hands.focus() == "Search"):
                self.report("FAULT", f"a click behind the modal form leads to {self.hands.focus()!r}")

    def minimise(self):
        """Minimises a program while he works in another."""
        away, other = self.random.sample(["Desk", *EDITORS], 2)
        self.go_to(away)
        self.note(f"minimises {away}")
        self.stage.run("xdotool", "getactivewindow", "windowminimize")
        self.hands.rest(0.6)
        if other in EDITORS:
            self.edit(other)
        else:
            self.fill("Desk text")
        self.go_to(away)

    def copy(self):
        """Copies the last word of one program into another."""
        source, target = self.random.choice((("mousepad", "Desk text"), ("featherpad", "Desk text"),
                                             ("Desk text", "mousepad"), ("Desk text", "featherpad"),
                                             ("mousepad", "featherpad")))
        for place, keys in (source, ("Ctrl+c",)), (target, ("Ctrl+v",)):
            if place in EDITORS:
                self.edit(place, 1)
            else:
                self.fill(place, 1)
            if self.program(self.hands.focus()) != self.program(place.split()[0]) or self.hands.focus() == "Search":
                return
            if place == source:
                word = (self.texts[place].split() or [""])[-1]
                if not word or not self.texts[place].endswith(word + " "):
                    return
                self.hands.press("Left", *["Shift+Left"] * len(word))
            self.hands.press(*keys)
            self.hands.rest(0.3)
        self.note(f"copied {word!r} from {source} to {target}")
        self.texts[target] += word
        if target in EDITORS:
            self.check_editor(target)
        else:
            self.check_form("Desk")

    def drag(self):
        """Drags a text from one program into another, which is empty."""
        source, target = self.random.choice((("mousepad", "Desk text"), ("featherpad", "Desk text"),
                                             ("Desk text", "mousepad"), ("Desk text", "featherpad")))
        for place in target, source:
            if place in EDITORS:
                self.edit(place, 3)
            else:
                self.fill(place, 3)
            if self.hands.focus() != place.split()[0]:
                return
            self.hands.press("Ctrl+a")
            self.hands.rest(0.2)
            if place == target:
                self.hands.press("Delete")
                self.texts[place] = ""
        spots = {place: self.spot(place) if place in EDITORS else self.stage.spot("Desk", "text") for place in OWN}
        # The text begins at the upper left.
        x, y = spots[source]
        x, y = (x - 288, y - (119 if source == "mousepad" else 74)) if source in EDITORS else (x - 168, y - 32)
        self.note(f"drags the text from {source} to {target}")
        self.hands.drag(x, y, *spots[target])
        self.hands.rest(0.5)
        dragged = self.texts[source]
        for place in target, source:
            if place in EDITORS and self.go_to(place):
                self.hands.press("Ctrl+s")
                self.hands.rest(0.5)
                self.texts[place] = self.saved(place)
            elif place not in EDITORS:
                self.press("Desk", "nothing", 0)
                self.stage.answered()
                self.texts[place] = self.heard(place)
        words = [re.sub(r"\s", "", text) for text in (dragged, self.texts[target], self.texts[source])]
        if words[1] != words[0] or words[2] not in ("", words[0]):
            self.report("TROUBLE" if self.texts[target] == "" else "FAULT",
                        f"{dragged!r} was dragged from {source} to {target}; now they have {self.texts[source]!r} and "
                        f"{self.texts[target]!r}")

    def workspace(self):
        """Works on another workspace while a form comes."""
        self.stage.run("xdotool", "set_num_desktops", "2")
        self.press("Desk", self.random.choice(("search", "question", "message")), self.random.uniform(0, 3))
        self.note("to the other workspace, and back")
        self.stage.run("xdotool", "set_desktop", "1")
        self.hands.rest(self.random.uniform(0.5, 4))
        self.stage.run("xdotool", "set_desktop", "0")
        self.hands.rest(0.5)
        self.edit(self.random.choice(list(EDITORS)))

    def run(self, minutes):
        self.stage.run("xset", "r", "off")  # a busy machine may release keys late
        for editor, top in ("mousepad", 20), ("featherpad", 400):
            file = EDITORS[editor]
            pathlib.Path(self.stage.folder.name, file).write_text("", encoding="utf-8")
            options = ["--disable-server"] if editor == "mousepad" else []
            self.stage.start(editor, *options, file, GSETTINGS_BACKEND="memory", NO_AT_BRIDGE="1")
            self.stage.place(f".*{file}.*", 700, top, 540, 330)
            self.editors[editor] = self.stage.window(f".*{file}.*")
        self.stage.open()
        for event in "Desk go", :
            self.meant[event] = len(self.stage.heard(event))
        steps = [self.work] * 3 + [self.order] * 6 + [self.news] * 3 + \
            [self.behind, self.minimise, self.copy, self.drag, self.workspace]
        if names := os.environ.get("STEPS"):
            steps = [getattr(self, name) for name in names.split()]
        while time.monotonic() < self.start + minutes * 60:
            self.step += 1
            step = self.random.choice(steps)
            self.note(f"--- {step.__name__}")
            try:
                step()
                self.check_server()
                self.tidy()
                self.check_server()
                self.check_form("Desk")
            except Trouble as trouble:
                self.report("TROUBLE", str(trouble))
                if self.stage.client.poll() is not None:
                    break
        found = ", ".join(f"{count} {kind}" for kind, count in self.found.items()) or "nothing found"
        summary = f"{(time.monotonic() - self.start) / 60:.1f} minutes, {self.step} steps, {self.letters} letters, " \
            f"latest key {self.late * 1000:.0f} ms: {found}"
        self.note(summary)
        print(f"{pathlib.Path(self.log.name).name}: {summary}", flush=True)


def build(folder):
    """Builds the client and the desk, and copies them, since he works for long."""
    subprocess.run([TOP / "scripts/install-packages.sh", "test-packages.txt", "mousepad", "metacity",
                    "icewm", "x11-xserver-utils"], check=True)
    for command in "cmake --preset release", "cmake --build --preset release --target deskfront desk-of-cases":
        subprocess.run(command.split(), cwd=TOP, check=True, stdout=subprocess.DEVNULL)
    for program in "deskfront", "desk-of-cases":
        shutil.copy(TOP / "build/release/src" / program, folder)
    return pathlib.Path(folder)


def main():
    signal.signal(signal.SIGTERM, lambda *_: sys.exit(1))  # so that all programs end
    manager, seed, minutes, *log = sys.argv[1:]
    log = log[0] if log else f"/tmp/clerk-{manager}-{seed}.log"
    with open(log, "w", encoding="utf-8") as notes, tempfile.TemporaryDirectory() as programs:
        stage = Stage(build(programs), MANAGERS[manager])
        try:
            Clerk(stage, seed, notes).run(float(minutes))
        finally:
            stage.end()


main()
