"""The numbers of the tables: called with the folder for the drawings and the one for the fonts.

A character map is a row of cells of one size that the code names; a bitmap font says the width of each character.
"""
import sys
from pathlib import Path

from drawing import save, title

OUT = Path(sys.argv[2])
WHITE = ("url(#gold-pale)", "#3a1c0c")
ON_TEAL = ("#fffaf0", "#0b4a47")


def glyph(character, x, width, height, size, colours, **more):
    if character == " ":
        return ""
    return title(character, x + width / 2, height / 2 + size * 0.365, size, *colours, family="Noto Sans CJK SC", **more)


# Digits are narrow for their height, and cells are not. All are equally wide, and what a cell has left is their rim:
# drawn larger, it would show at the next one.
WIDER = 1.06
ADVANCE = 0.59
INK = 0.54
WIDEST_RIM = 0.085


def cells(name, characters, width, height, size, colours, shade=' filter="url(#soft)"'):
    drawing = ""
    rim = min(WIDEST_RIM, (width / WIDER / size - INK) / 2)
    for i, character in enumerate(characters):
        # Set from its left edge: a middle anchor is placed wrongly under an uneven scale.
        digit = glyph(character, -size * ADVANCE / 2, 0, height, size, colours, rim=rim).replace("middle", "start")
        drawing += f'<g transform="translate({(i + 0.5) * width},0) scale({WIDER},1)">{digit}</g>'
    save(name, width * len(characters), height, drawing.replace(' filter="url(#soft)"', shade))


# What hangs below the line of a bitmap font: the tail of a comma, with its edge and shadow.
TAIL = 0.26
GAP = 2  # between what is cut out


def font(name, height, size, colours, widths, signs=None, lower=0):
    """`signs` are the characters that show another one, as text cannot hold them; `lower` sets all of them under the line."""
    signs = signs or {}
    full = height + round(size * TAIL)
    x = 0
    drawing = ""
    lines = []
    for characters, width in widths.items():
        for character in characters:
            shown = signs.get(character, character)
            # The outline reaches into the neighbours: cells stand apart, but are set closer than they are wide.
            cell = width + 8
            drawing += glyph(shown, x, cell, height, size, colours)
            lines.append(
                f"char id={ord(character)} x={x} y=0 width={cell} height={full} xoffset=-4 yoffset={lower} xadvance={width} page=0 chnl=15"
            )
            x += cell + GAP
    save(name, x, full, drawing)
    text = [
        f'info face="{name}" size={height} bold=1 italic=0 charset="" unicode=1 stretchH=100 smooth=1 aa=1 padding=0,0,0,0 spacing=0,0',
        f"common lineHeight={height} base={height} scaleW={x} scaleH={full} pages=1 packed=0",
        f'page id=0 file="{name}.png"',
        f"chars count={len(lines)}",
        *lines,
    ]
    (OUT / f"{name}.fnt").write_text("\n".join(text) + "\n", encoding="utf-8")


DIGITS = "0123456789"
cells("num_leave", DIGITS, 26, 50, 36, WHITE, shade="")  # they stand on plates
cells("num_coin_hover", DIGITS, 40, 50, 42, ON_TEAL)
font("num_coin", 36, 27, WHITE, {DIGITS: 17, ",.": 8, "-+": 17, "万": 29}, {"-": "−"}, lower=18)
font("font_bet1", 48, 36, WHITE, {DIGITS: 22, " ": 9, "x": 25, "fb": 38}, {"x": "×", "f": "分", "b": "倍"}, lower=26)
for name, colours in (("score", ("url(#gold-pale)", "#7a2412")), ("lost", ("#f3f7f2", "#3a4a50"))):
    font(f"font_over_{name}", 60, 50, colours, {DIGITS: 33, ",": 16, "-+": 36}, {"-": "–"})
font("winnumber", 76, 72, WHITE, {DIGITS: 46})
# The title of a table: a letter for the game, a digit for the zone.
font(
    "table_name",
    36,
    25,
    ("#ffe7b3", "#2c130b"),
    {"abcde": 58, "f": 83, DIGITS.replace("6", "").replace("7", ""): 80},
    {"a": "经典", "b": "癞子", "c": "二人", "d": "四人", "e": "天地", "f": "跑得快"}
    | {"5": "新手场", "0": "普通场", "1": "高手场", "2": "大师场", "3": "富豪场", "4": "至尊场", "8": "好友房", "9": "比赛场"},
)
