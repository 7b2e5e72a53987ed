"""A desktop for one case: an X server of its own, a window manager, the desk (desk.cpp), the client, and hands.

It waits for what is seen and heard where that is possible, and ends only programs that were started here.
"""
import contextlib
import os
import pathlib
import re
import signal
import subprocess
import tempfile
import time

from eyes import Eyes

# The middle of a form's elements, from the corner of its window. The form "Branch" stands in a panel of the desk.
PLACES = {"field": (118, 52), "button": (58, 84), "text": (200, 150)}
BRANCH = (10, 180)
EDITOR = r"\*?/.*/note\.txt"  # the title of the editor, a Qt program


class Trouble(Exception):
    """The case could not be played."""


def soon(test, seconds=3):
    """Waits until the test gives something, and returns it, or what it gives after that time."""
    end = time.monotonic() + seconds
    while not (result := test()) and time.monotonic() < end:
        time.sleep(0.03)
    return result


def until(test, what):
    """The same for what must come, as the case can't be played without it."""
    if result := soon(test, 30):
        return result
    raise Trouble(f"waited in vain for {what}")


class Stage:
    def __init__(self, programs, manager):
        """The client and the desk are in the folder `programs`."""
        self.client_file, self.programs = programs / "deskfront", []
        self.folder = tempfile.TemporaryDirectory(prefix="desktop-")
        self.environment = {"HOME": self.folder.name, "XDG_RUNTIME_DIR": self.folder.name, "PATH": os.environ["PATH"],
                            "LANG": "C.UTF-8", "DBUS_SESSION_BUS_ADDRESS": "disabled:"}
        try:
            display, number = os.pipe()
            self.start("Xvfb", "-displayfd", str(number), "-screen", "0", "1280x800x24", "-nolisten", "tcp", "-noreset",
                       pass_fds=[number])
            os.close(number)
            with os.fdopen(display) as text:
                self.environment["DISPLAY"] = ":" + text.readline().strip()
            self.hands = Eyes(self.environment["DISPLAY"])
            self.run("setxkbmap", "us")
            self.start(*manager.split())
            until(lambda: "window id" in self.run("xprop", "-root", "_NET_SUPPORTING_WM_CHECK"), "the window manager")
            self.server = self.start(programs / "desk-of-cases", stdin=subprocess.PIPE)
            self.arguments = until(self.heard, "the desk")[0].split()
        except BaseException:
            self.end()
            raise

    def end(self):
        for program in reversed(self.programs):  # each leads a group, so those that it started end with it
            for kind in signal.SIGCONT, signal.SIGTERM, signal.SIGKILL:
                with contextlib.suppress(ProcessLookupError):
                    os.killpg(program.pid, kind)
                if kind == signal.SIGTERM:
                    soon(lambda: program.poll() is not None)
            program.wait()
        self.folder.cleanup()

    # --- Programs ---

    def start(self, *words, stdin=subprocess.DEVNULL, pass_fds=(), **environment):
        """Starts a program that runs until the end of the case."""
        log = pathlib.Path(self.folder.name, f"{len(self.programs)}.log")
        with log.open("wb") as output:
            program = subprocess.Popen(words, stdin=stdin, stdout=output, stderr=subprocess.STDOUT, pass_fds=pass_fds,
                                       env=self.environment | environment, cwd=self.folder.name, start_new_session=True)
        program.log = log
        self.programs.append(program)
        return program

    def run(self, *words):
        """Runs a program to its end, and returns what it prints."""
        with contextlib.suppress(subprocess.TimeoutExpired):
            return subprocess.run(words, env=self.environment, stdout=subprocess.PIPE, stderr=subprocess.DEVNULL,
                                  encoding="utf-8", timeout=10, check=False).stdout.strip()
        return ""

    def open(self, **environment):
        """Starts the client, and puts the desk into the corner."""
        self.client = self.start(self.client_file, *self.arguments, **environment)
        self.place("Desk", 20, 20)
        until(lambda: self.click("Desk", "button") or soon(lambda: self.heard("Desk answers"), 1), "the first click")
        time.sleep(0.6)

    def open_branch(self):
        """The same, with a parallel process in the desk's panel."""
        self.open()
        self.go("branch")
        until(lambda: self.heard("Branch is there"), "the parallel process")
        time.sleep(1)

    def edit(self, text):
        """Opens a text in an editor beside the desk."""
        pathlib.Path(self.folder.name, "note.txt").write_text(text, encoding="utf-8")
        self.start("featherpad", "note.txt")
        self.place(EDITOR, 600, 350, 600, 400)

    # --- The server ---

    def heard(self, beginning=""):
        """The lines of the server with this beginning."""
        return [line for line in self.server.log.read_text(errors="replace").splitlines() if line.startswith(beginning)]

    def compare(self, element, wanted):
        """Compares the last text that the server got from the element with a pattern."""
        def got():
            return next((line.removeprefix(f"{element} ") for line in reversed(self.heard(element))), "nothing")
        if not soon(lambda: re.fullmatch(wanted, got())):
            return f"{element} sent {got()!r} instead of {wanted!r}"
        return None

    def plan(self, action="nothing", after=0.0, form="Desk"):
        """Says what the button of the form does next, and after how many seconds."""
        count = len(self.heard("planned"))
        self.server.stdin.write(f"{form} {int(after * 1000)} {action}\n".encode())
        self.server.stdin.flush()
        until(lambda: len(self.heard("planned")) > count, "the server's plan")

    def go(self, action="nothing", after=0.0, form="Desk"):
        """The same, and presses the button. Returns when the server has heard of it."""
        self.plan(action, after, form)
        count = len(self.heard(f"{form} go"))
        self.click(form, "button")
        until(lambda: len(self.heard(f"{form} go")) > count, f"the click on the button of {form}")

    def answered(self, form="Desk"):
        """Waits until the server has answered all clicks on the button of the form."""
        until(lambda: len(self.heard(f"{form} answers")) == len(self.heard(f"{form} go")), f"the answer to {form}")

    # --- Windows ---

    def window(self, title):
        """The id of the window whose title fits the pattern, if it can be seen."""
        return self.run("xdotool", "search", "--onlyvisible", "--name", f"^{title}$").split("\n")[-1]

    def titles(self):
        """The titles of all windows that the manager knows, the lowest first."""
        windows = re.findall("0x[0-9a-f]+", self.run("xprop", "-root", "_NET_CLIENT_LIST_STACKING"))
        return [self.run("xdotool", "getwindowname", window) for window in windows]

    def corner(self, title):
        return self.hands.corner(self.window(title))

    def place(self, title, x, y, *size):
        """Waits for a window, and moves it to this place."""
        window = until(lambda: self.window(title), f'the window "{title}"')
        if size:
            self.run("xdotool", "windowsize", window, *map(str, size))
        def is_there():
            # The program may place a new window itself meanwhile.
            self.run("xdotool", "windowmove", window, str(x), str(y))
            time.sleep(0.1)
            left, top = self.corner(title)
            return abs(left - x) < 40 and abs(top - y) < 40
        until(is_there, f'"{title}" at its place')
        time.sleep(0.5)  # until the program knows its place, too

    def activate(self, title):
        window = until(lambda: self.window(title), f'the window "{title}"')
        self.run("xdotool", "windowactivate", window)
        until(lambda: self.run("xdotool", "getwindowfocus") == window, f'the keyboard to go to "{title}"')

    def active(self):
        """The title of the window that has the keyboard."""
        return self.run("xdotool", "getwindowfocus", "getwindowname")

    def spot(self, form, part):
        x, y = PLACES[part]
        if form == "Branch":
            form, x, y = "Desk", x + BRANCH[0], y + BRANCH[1]
        left, top = self.corner(form)
        return left + x, top + y

    def click(self, form, part="field"):
        self.hands.click(*self.spot(form, part))
