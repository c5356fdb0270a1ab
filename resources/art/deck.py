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
<linearGradient id="suit-wild" x2="0" y2="1"><stop stop-color="#f0a32c"/><stop offset="1" stop-color="#a8480f"/>
</linearGradient>
<linearGradient id="paper" x2=".25" y2="1"><stop stop-color="#fffefa"/><stop offset=".7" stop-color="#fdf7ea"/>
<stop offset="1" stop-color="#f3e8d0"/></linearGradient>
</defs>"""


def paint(suit):
    return RED if suit % 2 else BLACK


def pip(suit, x, y, size, turned=False):
    turn = " rotate(180)" if turned else ""
    return f'<path d="{SUITS[suit]}" fill="{paint(suit)}" transform="translate({x},{y}) scale({size / 32}){turn}"/>'


# Letters that hang below their line: how much smaller and higher they stand.
TAILS = {"J": (0.86, 0.12), "Q": (0.9, 0.08)}


def rank_text(text, x, y, size, fill):
    """A rank with its middle at (x, y). Ten is squeezed to the width of the others, letters with tails stand higher."""
    stroke = f'stroke="{fill}" stroke-width="{size / 45}"'
    base = 0.365 * size
    if text == "10":
        # Set from its left edge: a middle anchor is placed wrongly under an uneven scale.
        digits = words(text, -0.54 * size, base, size, fill, stroke, "Noto Serif CJK SC").replace("middle", "start")
        return f'<g transform="translate({x},{y}) scale(.7,1)">{digits}</g>'
    if text in TAILS:
        smaller, lift = TAILS[text]
        size, base = size * smaller, base - size * lift
    return words(text, x, y + base, size, fill, stroke, "Noto Serif CJK SC")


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
