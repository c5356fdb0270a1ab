"""What a playing card is made of. Suits count 1 diamonds, 2 clubs, 3 hearts, 4 spades; odd ones are red."""
from drawing import words

WIDTH, HEIGHT = 151, 196
RANKS = ["A", "2", "3", "4", "5", "6", "7", "8", "9", "10", "J", "Q", "K"]
# Jack, queen and king are people of the hall: their rank there, and whether it is a woman.
COURT = {11: (10, False), 12: (10, True), 13: (11, False)}
RED, BLACK, WILD = "url(#suit-red)", "url(#suit-black)", "url(#suit-wild)"

# Drawn around the middle in a box of 32.
SUITS = {
    1: "M0,-16 Q5,-7 12.5,0 Q5,7 0,16 Q-5,7 -12.5,0 Q-5,-7 0,-16 Z",
    2: (
        "M0,-16 A7.6,7.6 0 0 1 6,-3.6 A7.6,7.6 0 1 1 2.2,6.4 Q2.600,12 6,15 H-6 Q-2.600,12 -2.2,6.4 A7.6,7.6 0 1 1"
        " -6,-3.6 A7.6,7.6 0 0 1 0,-16 Z"
    ),
    3: (
        "M0,15 C-6,8 -15,2 -15,-6.5 C-15,-12 -11,-15 -7.5,-15 C-4,-15 -1.500,-13 0,-9.5 C1.5,-13 4,-15 7.5,-15 C11,-15"
        " 15,-12 15,-6.5 C15,2 6,8 0,15 Z"
    ),
    4: (
        "M0,-16 C4,-9.500 14.5,-4 14.5,4 C14.5,11.5 6.5,12.500 2.2,7.5 Q2.600,12.500 6,15 H-6 Q-2.600,12.500 -2.2,7.5"
        " C-6.5,12.500 -14.5,11.5 -14.5,4 C-14.5,-4 -4,-9.500 0,-16 Z"
    ),
}
DEFS = """<defs>
<linearGradient id="suit-red" x2="0" y2="1"><stop stop-color="#ec4a3c"/><stop offset="1" stop-color="#b3201b"/>
</linearGradient>
<linearGradient id="suit-black" x2="0" y2="1"><stop stop-color="#3d4a58"/><stop offset="1" stop-color="#0f161f"/>
</linearGradient>
<linearGradient id="suit-wild" x2="0" y2="1"><stop stop-color="#b8501c"/><stop offset="1" stop-color="#762310"/>
</linearGradient>
<linearGradient id="paper" x2=".25" y2="1"><stop stop-color="#fffefa"/><stop offset=".7" stop-color="#fdf7ea"/>
<stop offset="1" stop-color="#f3e8d0"/></linearGradient>
</defs>"""


def paint(suit):
    return RED if suit % 2 else BLACK


def pip(suit, x, y, size, turned=False):
    turn = " rotate(180)" if turned else ""
    return f'<path d="{SUITS[suit]}" fill="{paint(suit)}" transform="translate({x},{y}) scale({size / 32}){turn}"/>'


# How a rank is set: the letters of it, each with its left edge and the width of its ink in the font's em, and how much
# it is stretched in width and height. Ranks that are wide by nature end up no wider than two thirds of an em, so that
# the next card of a full hand leaves them whole.
LETTERS = {
    "A": [("A", 0.013, 0.723, 0.92, 1)],
    "J": [("J", -0.039, 0.433, 1.04, 0.9)],
    "K": [("K", 0.045, 0.721, 0.92, 1)],
    "10": [("1", 0.054, 0.378, 0.62, 1), ("0", 0.044, 0.505, 0.72, 1)],
}
BETWEEN = 0.045  # the two digits of ten
HANGS = {"J": 0.085}  # how much higher a letter with a tail stands

# The font's tail would run into the suit below. This one ends with the line.
QUEEN = (
    "M0,-.76 A.32,.389 0 0 1 0,.018 A.32,.389 0 0 1 0,-.76 Z M0,-.715 A.158,.344 0 0 0 0,-.027 A.158,.344 0 0 0 0,-.715 Z"
    " M-.14,-.17 Q-.03,-.29 .07,-.17 Q.14,-.085 .21,-.05 Q.265,-.03 .318,-.09 L.338,-.065 Q.285,.036 .2,.034 Q.09,.02 .01,-.07"
    " Q-.05,-.16 -.14,-.14 Z"
)


def rank_text(text, x, y, size, fill):
    """A rank with its middle at (x, y). None reaches far below its line, where the suit stands."""
    line = y + 0.365 * size
    if text == "Q":
        return f'<path d="{QUEEN}" fill="{fill}" stroke="{fill}" stroke-width=".02" transform="translate({x},{line}) scale({size})"/>'
    letters = LETTERS.get(text) or [(text, 0.04, 0.5, 1.04, 1)]
    left = x - size * (sum(width * wide for _, _, width, wide, _ in letters) + BETWEEN * (len(letters) - 1)) / 2
    drawing = ""
    for letter, begin, width, wide, high in letters:
        # What is pressed together gets thicker lines. Set from the left edge: a middle anchor is placed wrongly here.
        stroke = f'stroke="{fill}" stroke-width="{size * (0.022 + 0.08 * max(0, 0.9 - wide)):.2f}"'
        glyph = words(letter, -begin * size, 0, size, fill, stroke, "Noto Serif CJK SC").replace("middle", "start")
        drawing += f'<g transform="translate({left:.2f},{line - size * HANGS.get(letter, 0):.2f}) scale({wide},{high})">{glyph}</g>'
        left += size * (width * wide + BETWEEN)
    return drawing


def paper(width, height, radius, edge=1.4):
    half = edge / 2
    return (
        f'<rect width="{width}" height="{height}" rx="{radius}" fill="#7d6a4c"/><rect x="{half}" y="{half}"'
        f' width="{width - edge}" height="{height - edge}" rx="{radius - half}" fill="url(#paper)"/>'
    )


def card(rank, suit, x, y, turn, scale=1.0):
    """A card for illustrations, around the middle (x, y)."""
    mark = rank_text(rank, 32, 40, 58, paint(suit)) + pip(suit, 32, 84, 34)
    return (
        f'<g transform="translate({x},{y}) rotate({turn}) scale({scale})"><g'
        f' transform="translate({-WIDTH / 2},{-HEIGHT / 2})" filter="url(#soft)">'
        + paper(WIDTH, HEIGHT, 12)
        + mark
        + pip(suit, 92, 130, 72)
        + "</g></g>"
    )
