#!/usr/bin/env python3
"""Draws the client's pictures from the tables of src/resources/pictures.

    draw-pictures.py FOLDER OUT.cpp    a C++ file with all pictures, for the build
    draw-pictures.py FOLDER OUT.png    one sheet with all pictures and their numbers, to look at

A table contains pictures. Each picture has a head line, and then a line for each shape. Lengths are in pixels of the size
in the head line, from the top left corner of the picture. Lines that begin with "#" are comments.

    colour NAME #rrggbb[aa]
    icon NUMBER SIZE what it shows          in 16, 24, 32, 48 and 256 pixels
    png | bitmap NUMBER WIDTHxHEIGHT what   bitmaps without transparent pixels are opaque; small ones are there for screens
                                            with more dots an inch, too
    cursor NUMBER SIZE HOTX,HOTY what

    box COLOUR x y width height [radius]
    disc COLOUR x y radius
    ring COLOUR x y radius thickness        the radius goes to the middle of the line
    arc COLOUR x y radius thickness from to in degrees, clockwise, 0 points right
    line COLOUR thickness x,y x,y ...       round ends and corners
    shape COLOUR x,y x,y ...                filled
    outline COLOUR thickness x,y x,y ...    a line that closes
    shadow COLOUR x y width height reach    fades out from that box; the box itself stays empty
    pixels NAME=COLOUR ... ROW ...          a letter a pixel; letters without a colour stay empty
    like NUMBER [OLD=NEW ...]               the shapes of another picture, in other colours
    move x y | turn                         for the shapes that follow: shifted; x and y exchanged
    larger SHAPE ...                        in place of the pixels, on screens with more dots an inch

A line that ends with "\\" continues in the next one. The colour "clear" removes what was drawn below. When a picture is
drawn in another size than its table gives, upright edges and lines are moved to whole pixels, so that they stay sharp.
"""
import math
import pathlib
import struct
import sys
import zlib

ICON_SIZES = (16, 24, 32, 48, 256)
SCREENS = (1.25, 1.5, 2)  # screen resolutions, relative to the usual 96 dots per inch
LARGEST_SYMBOL = 200
CLEAR = "clear"


# --- Coverage: which part of every pixel a closed outline covers ------------------------------------------------------

def cover(contours, width, height):
    """Yields (row, first column, end column, part covered). Contours that turn the other way cut holes."""
    rows = {}
    for points in contours:
        for (x0, y0), (x1, y1) in zip(points, points[1:] + points[:1]):
            add_edge(rows, x0, y0, x1, y1, width, height)
    for y in sorted(rows):
        changes = rows[y]
        total, column, previous = 0.0, 0, 0.0
        for x in sorted(changes):
            if previous > 0.002 and column < width:
                yield y, column, min(x, width), previous
            total += changes[x]
            column, previous = x, min(1.0, abs(total))
        if previous > 0.002 and column < width:
            yield y, column, width, previous


def add_edge(rows, x0, y0, x1, y1, width, height):
    """Marks in each row where the area to the right of an edge begins. The running sum of a row is then its coverage."""
    if y0 == y1:
        return
    sign = 1.0
    if y0 > y1:
        x0, y0, x1, y1, sign = x1, y1, x0, y0, -1.0
    slope = (x1 - x0) / (y1 - y0)
    for y in range(max(0, math.floor(y0)), min(height, math.ceil(y1))):
        top, bottom = max(y, y0), min(y + 1, y1)
        a = min(max(x0 + (top - y0) * slope, 0.0), width)
        b = min(max(x0 + (bottom - y0) * slope, 0.0), width)
        if a > b:
            a, b = b, a
        share = (bottom - top) * sign
        row = rows.setdefault(y, {})
        first, last = math.floor(a), math.floor(b)
        before = 0.0
        for x in range(first, last + 1):
            # The part of the pixel that this edge covers is the mean distance from the pixel's right side.
            left, right = max(a, x), min(b, x + 1)
            part = (right - left) / (b - a) if b > a else 1.0
            inside = passed(a, b, x) + part * (x + 1 - (left + right) / 2)
            row[x] = row.get(x, 0.0) + share * (inside - before)
            before = inside
        row[last + 1] = row.get(last + 1, 0.0) + share * (1.0 - before)


def passed(a, b, x):
    return max(0.0, min(1.0, (x - a) / (b - a))) if b > a else 0.0


# --- Outlines ---------------------------------------------------------------------------------------------------------

def curve(x, y, radius, start, end, scale):
    steps = max(3, math.ceil(abs(end - start) / 360 * (12 + 3 * radius * scale)))
    angles = (math.radians(start + (end - start) * i / steps) for i in range(steps + 1))
    return [(x + radius * math.cos(angle), y + radius * math.sin(angle)) for angle in angles]


def rounded_box(x, y, width, height, radius, scale):
    if not radius:
        return [(x, y), (x + width, y), (x + width, y + height), (x, y + height)]
    corners = ((x + width - radius, y + radius, -90), (x + width - radius, y + height - radius, 0),
               (x + radius, y + height - radius, 90), (x + radius, y + radius, 180))
    return [point for cx, cy, start in corners for point in curve(cx, cy, radius, start, start + 90, scale)]


def capsule(start, end, thickness, scale):
    """The outline of a line with round ends."""
    angle = math.degrees(math.atan2(end[1] - start[1], end[0] - start[0]))
    return (curve(*end, thickness / 2, angle - 90, angle + 90, scale) +
            curve(*start, thickness / 2, angle + 90, angle + 270, scale))


# --- Canvas -----------------------------------------------------------------------------------------------------------

class Canvas:
    """Pixels as red, green, blue (0 to 255, times alpha) and alpha (0 to 1)."""

    def __init__(self, width, height, scale=1.0):
        self.width, self.height, self.scale = width, height, scale
        self.rows = [[(0.0, 0.0, 0.0, 0.0)] * width for _ in range(height)]
        self.offset, self.turned = (0.0, 0.0), False

    # Converts coordinates of the table to those of the canvas.
    def place(self, x, y):
        x, y = x + self.offset[0], y + self.offset[1]
        if self.turned:
            x, y = y, x
        return x * self.scale, y * self.scale

    def sharp(self, start, end):
        """Moves the ends of an edge to whole pixels. Thin shapes keep their thickness, and none disappears."""
        if self.scale == 1:
            return start, end
        first, last, length = (math.floor(value + 0.5) for value in (start, end, end - start))
        return first, first + max(1, length) if end - start < 3 else last

    def paint(self, colour, spans):
        for y, start, end, part in spans:
            row = self.rows[y]
            if colour == CLEAR:
                row[start:end] = [tuple(value * (1 - part) for value in pixel) for pixel in row[start:end]]
                continue
            alpha = colour[3] * part
            over = tuple(value * alpha for value in colour[:3]) + (alpha,)
            if alpha > 0.998:
                row[start:end] = [over] * (end - start)
                continue
            rest = 1 - alpha
            row[start:end] = [tuple(new + old * rest for new, old in zip(over, pixel)) for pixel in row[start:end]]

    def fill(self, colour, *contours):
        self.paint(colour, cover(contours, self.width, self.height))

    # --- The shapes that tables can contain ---

    def box(self, colour, x, y, width, height, radius=0.0):
        (left, right), (top, bottom) = map(self.sharp, self.place(x, y), self.place(x + width, y + height))
        radius = min(radius * self.scale, (right - left) / 2, (bottom - top) / 2)
        self.fill(colour, rounded_box(left, top, right - left, bottom - top, radius, 1))

    def disc(self, colour, x, y, radius):
        self.fill(colour, curve(*self.place(x, y), radius * self.scale, 0, 360, 1))

    def ring(self, colour, x, y, radius, thickness):
        middle, radius, half = self.place(x, y), radius * self.scale, thickness * self.scale / 2
        self.fill(colour, curve(*middle, radius + half, 0, 360, 1), curve(*middle, radius - half, 360, 0, 1))

    def arc(self, colour, x, y, radius, thickness, start, end):
        if self.turned:
            start, end = 90 - end, 90 - start
        middle, radius, half = self.place(x, y), radius * self.scale, thickness * self.scale / 2
        self.fill(colour, curve(*middle, radius + half, start, end, 1) + curve(*middle, radius - half, end, start, 1))

    def line(self, colour, thickness, *points):
        self.stroke(colour, thickness, [self.place(*point) for point in points])

    def outline(self, colour, thickness, *points):
        self.stroke(colour, thickness, [self.place(*point) for point in points + points[:1]])

    def stroke(self, colour, thickness, points):
        thickness *= self.scale
        pairs = list(zip(points, points[1:])) or [(points[0], points[0])]
        if self.scale != 1 and all(a[0] == b[0] or a[1] == b[1] for a, b in pairs):
            thickness = max(1, round(thickness))
            points = [tuple(round(value - thickness / 2) + thickness / 2 for value in point) for point in points]
            pairs = list(zip(points, points[1:])) or pairs
        thickness = max(thickness, 1.0)
        rows = {}
        for start, end in pairs:  # where pieces of the line overlap, the larger coverage counts
            for y, first, last, part in cover([capsule(start, end, thickness, 1)], self.width, self.height):
                row = rows.setdefault(y, {})
                for x in range(first, last):
                    row[x] = max(part, row.get(x, 0.0))
        self.paint(colour, ((y, x, x + 1, part) for y, row in rows.items() for x, part in row.items()))

    def shape(self, colour, *points):
        self.fill(colour, [self.place(*point) for point in points])

    def shadow(self, colour, x, y, width, height, reach):
        (left, top), (right, bottom) = self.place(x, y), self.place(x + width, y + height)
        reach *= self.scale

        def strength(column, row):
            dx = max(left - column, column - right, 0.0)
            dy = max(top - row, row - bottom, 0.0)
            return max(0.0, 1 - math.hypot(dx, dy) / reach) ** 2 if dx or dy else 0.0

        self.paint(colour, ((y, x, x + 1, strength(x + 0.5, y + 0.5))
                            for y in range(self.height) for x in range(self.width)))

    def pixels(self, colours, *rows):
        for y, row in enumerate(rows):
            for x, letter in enumerate(row):
                if letter in colours:
                    column, line = (round(value) for value in self.place(x, y))
                    self.paint(colours[letter], [(line, column, column + 1, 1.0)])

    # --- Files ---

    def raw(self):
        """Rows of red, green, blue, alpha as bytes, and whether any pixel is transparent."""
        known, rows, transparent = {}, [], False
        for row in self.rows:
            line = bytearray()
            for pixel in row:
                found = known.get(pixel)
                if found is None:
                    alpha = min(1.0, pixel[3])
                    colour = (min(255, round(value / alpha)) for value in pixel[:3]) if alpha > 0.001 else (0, 0, 0)
                    found = known[pixel] = bytes((*colour, round(alpha * 255)))
                    transparent = transparent or found[3] < 255
                line += found
            rows.append(bytes(line))
        return rows, transparent

    def png(self):
        rows, transparent = self.raw()
        if not transparent:
            rows = [bytes(value for i, value in enumerate(row) if i % 4 != 3) for row in rows]
        return write_png(self.width, self.height, rows, 6 if transparent else 2)


def write_png(width, height, rows, kind):
    def chunk(name, data):
        return struct.pack(">I", len(data)) + name + data + struct.pack(">I", zlib.crc32(name + data))

    head = struct.pack(">IIBBBBB", width, height, 8, kind, 0, 0, 0)
    data = zlib.compress(b"".join(b"\0" + row for row in rows), 9)
    return b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", head) + chunk(b"IDAT", data) + chunk(b"IEND", b"")


def write_icon(pictures, hot_spot=None):
    """An icon file, or a cursor file where there is a hot spot."""
    files = [canvas.png() for canvas in pictures]
    start = 6 + 16 * len(files)
    entries = b""
    for canvas, data in zip(pictures, files):
        size = (canvas.width % 256, canvas.height % 256)
        entries += struct.pack("<BBBBHHII", *size, 0, 0, *(hot_spot or (1, 32)), len(data), start)
        start += len(data)
    return struct.pack("<HHH", 0, 2 if hot_spot else 1, len(files)) + entries + b"".join(files)


# --- Tables -----------------------------------------------------------------------------------------------------------

class Picture:
    def __init__(self, kind, number, words):
        self.kind, self.number, self.shapes, self.hot_spot = kind, number, [], None
        size = words.pop(0)
        self.width, self.height = (int(value) for value in (size.split("x") if "x" in size else (size, size)))
        if kind == "cursor":
            self.hot_spot = tuple(int(value) for value in words.pop(0).split(","))

    def draw(self, tables, scale=1.0):
        canvas = Canvas(round(self.width * scale), round(self.height * scale), scale)
        tables.draw_shapes(canvas, self.shapes, {})
        return canvas

    def canvases(self, tables):
        scales = [size / self.width for size in ICON_SIZES] if self.kind == "icon" else [1.0]
        return [self.draw(tables, scale) for scale in scales]

    def larger(self, tables):
        """The picture for screens with higher resolutions. Pictures that are made only of pixels have no other sizes."""
        fits = self.kind in ("png", "bitmap") and max(self.width, self.height) <= LARGEST_SYMBOL
        return [self.draw(tables, scale) for scale in SCREENS] if fits and not tables.has_pixels(self) else []

    def file(self, tables):
        canvases = self.canvases(tables)
        return canvases[0].png() if self.kind in ("png", "bitmap") else write_icon(canvases, self.hot_spot)


class Tables:
    def __init__(self, folder):
        self.colours, self.pictures = {}, {}
        for path in sorted(pathlib.Path(folder).glob("*.txt")):
            picture = None
            for number, line in enumerate(path.read_text().replace("\\\n", "").splitlines(), 1):
                words = line.split()
                if not words or words[0] == "#":
                    continue
                try:
                    picture = self.read(words, picture)
                except (KeyError, ValueError, IndexError) as error:
                    sys.exit(f"{path}:{number}: {line.strip()}: {error!r}")

    def read(self, words, picture):
        word = words.pop(0)
        if word == "colour":
            self.colours[words[0]] = words[1]
        elif word in ("icon", "png", "bitmap", "cursor"):
            number = int(words.pop(0))
            if number in self.pictures:
                raise ValueError("this number is taken")
            picture = self.pictures[number] = Picture(word, number, words)
        else:
            picture.shapes.append((word, words))
        return picture

    def colour(self, name, changes):
        name = changes.get(name, name)
        if name == CLEAR:
            return CLEAR
        value = bytes.fromhex(self.colours.get(name, name)[1:])
        return (*value[:3], value[3] / 255 if len(value) > 3 else 1.0)

    def has_pixels(self, picture):
        words = [word for word, _ in picture.shapes]
        return "larger" not in words and ("pixels" in words or any(
            word == "like" and self.has_pixels(self.pictures[int(arguments[0])]) for word, arguments in picture.shapes))

    def draw_shapes(self, canvas, shapes, changes):
        replaced = canvas.scale != 1 and any(word == "larger" for word, _ in shapes)
        for word, arguments in shapes:
            if word == ("pixels" if replaced else "larger"):
                continue
            if word == "larger":
                word, arguments = arguments[0], arguments[1:]
            if word == "move":
                canvas.offset = tuple(float(value) for value in arguments)
            elif word == "turn":
                canvas.turned = True
            elif word == "like":
                more = dict(change.split("=") for change in arguments[1:])
                more = {old: changes.get(new, new) for old, new in more.items()}
                self.draw_shapes(canvas, self.pictures[int(arguments[0])].shapes, {**changes, **more})
            elif word == "pixels":
                names = dict(argument.split("=") for argument in arguments if "=" in argument)
                colours = {letter: self.colour(name, changes) for letter, name in names.items()}
                canvas.pixels(colours, *(argument for argument in arguments if "=" not in argument))
            else:
                numbers = [tuple(map(float, value.split(","))) if "," in value else float(value) for value in arguments[1:]]
                getattr(canvas, word)(self.colour(arguments[0], changes), *numbers)


# --- Results ----------------------------------------------------------------------------------------------------------

def write_source(tables):
    """Writes all files into one string, since compilers read long strings much faster than lists of numbers."""
    kinds = {"icon": "Icon", "cursor": "Cursor", "bitmap": "Bitmap", "png": "Png"}
    places, data, start = [], [], 0
    for number, picture in sorted(tables.pictures.items()):
        files = [(0, picture.file(tables))] + [(canvas.width, canvas.png()) for canvas in picture.larger(tables)]
        for width, file in files:
            places.append(f"    {{platform::ResourceKind::{kinds[picture.kind]}, {number}, {width}, {start}, {len(file)}}},")
            text = "".join(f"\\{byte:03o}" for byte in file)
            data += [f'    "{text[i:i + 120]}"' for i in range(0, len(text), 120)]
            start += len(file)
    return "\n".join(["// Made by tools/draw-pictures.py.", '#include "resources/picture_file.h"', "", "namespace client {", "",
                      "const char kPictureBytes[] =", *data, "    ;", "",
                      "const S_PictureFile kPictureFiles[] = {", *places, "};",
                      "const size_t kPictureCount = std::size(kPictureFiles);", "", "} // namespace client", ""])


# Each digit of a code is a row of three pixels.
DIGITS = {"0": "75557", "1": "26227", "2": "71747", "3": "71717", "4": "55711", "5": "74717", "6": "74757", "7": "71111",
          "8": "75757", "9": "75717"}


def write_sheet(tables):
    """Every picture on a light and on a dark background, small ones enlarged three times."""
    zoom, limit = 3, 1400
    canvases = [(str(number), canvas) for number, picture in sorted(tables.pictures.items())
                for canvas in picture.canvases(tables)]
    tiles = [(name, canvas, min(canvas.width, 256), min(canvas.height, 256)) for name, canvas in canvases]
    x = y = high = 0
    places = []
    for name, canvas, width, height in tiles:
        grown = zoom if max(width, height) <= 48 else 1
        wide, tall = max(2 * width * grown + 6, 8 * len(name) + 4), height * grown + 16
        if x + wide > limit:
            x, y, high = 0, y + high, 0
        places.append((name, canvas, x, y, width, height, grown))
        x, high = x + wide, max(high, tall)
    rows = [bytearray(b"\x80\x80\x80" * limit) for _ in range(y + high)]
    for name, canvas, x, y, width, height, grown in places:
        for i, digit in enumerate(name):
            for line, bits in enumerate(DIGITS[digit]):
                for column in range(3):
                    if int(bits) & 4 >> column:
                        for part in range(4):
                            at = 3 * (x + 8 * i + 2 * column + part % 2)
                            rows[y + 2 * line + part // 2][at:at + 3] = b"\xff\xff\xff"
        for ground, left in (((255, 255, 255), x), ((32, 33, 36), x + width * grown + 2)):
            for line in range(height):
                colours = b"".join(bytes(min(255, round(value + back * (1 - pixel[3]))) for value, back in zip(pixel, ground)) * grown
                                   for pixel in canvas.rows[line][:width])
                for copy in range(grown):
                    rows[y + 12 + line * grown + copy][3 * left:3 * left + len(colours)] = colours
    return write_png(limit, len(rows), [bytes(row) for row in rows], 2)


def main(folder, result):
    tables, path = Tables(folder), pathlib.Path(result)
    if path.suffix == ".png":
        path.write_bytes(write_sheet(tables))
    else:
        path.write_text(write_source(tables))


if __name__ == "__main__":
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
