"""The faces of the 52 cards, whole, for where a card is only shown."""
from deck import COURT, DEFS, HEIGHT, RANKS, SUITS, WIDTH, paint, paper, pip, rank_text
from drawing import save
from portrait import person

# Columns left, middle, right; rows from the top. The lower half stands on its head.
PIPS = {
    1: [(0, 0)],
    2: [(0, -1), (0, 1)],
    3: [(0, -1), (0, 0), (0, 1)],
    4: [(-1, -1), (1, -1), (-1, 1), (1, 1)],
    5: [(-1, -1), (1, -1), (0, 0), (-1, 1), (1, 1)],
    6: [(-1, -1), (1, -1), (-1, 0), (1, 0), (-1, 1), (1, 1)],
    7: [(-1, -1), (1, -1), (0, -0.5), (-1, 0), (1, 0), (-1, 1), (1, 1)],
    8: [(-1, -1), (1, -1), (0, -0.5), (-1, 0), (1, 0), (0, 0.5), (-1, 1), (1, 1)],
    9: [(-1, -1), (1, -1), (-1, -0.34), (1, -0.34), (0, 0), (-1, 0.34), (1, 0.34), (-1, 1), (1, 1)],
    10: [(-1, -1), (1, -1), (0, -0.67), (-1, -0.34), (1, -0.34), (-1, 0.34), (1, 0.34), (0, 0.67), (-1, 1), (1, 1)],
}


def corner(text, suit):
    return rank_text(text, 21, 27, 37, paint(suit)) + pip(suit, 21, 57.5, 21)


def middle(number, suit):
    if number in COURT:
        figure = person(*COURT[number])
        return f"""<defs><clipPath id="frame"><rect x="40" y="24" width="71" height="148" rx="6"/></clipPath></defs>
<rect x="40" y="24" width="71" height="148" rx="6" fill="{'#fbe6cf' if suit % 2 else '#dfe8ea'}"/>
<g clip-path="url(#frame)"><g transform="translate(40.500,34) scale(.35)">{figure}</g>
<g transform="rotate(180 75.500 98) translate(40.500,34) scale(.35)">{figure}</g>
<path d="M36,98 H115" stroke="#c9a46a" stroke-width="5"/></g>
<rect x="40" y="24" width="71" height="148" rx="6" fill="none" stroke="#c9a46a" stroke-width="1.6"/>"""
    size = 64 if number == 1 else 27
    return "".join(pip(suit, 75.5 + 24 * x, 98 + 58 * y, size, turned=y > 0) for x, y in PIPS[number])


def faces():
    for suit in SUITS:
        for number, text in enumerate(RANKS, 1):
            mark = corner(text, suit)
            save(
                f"card_{(suit - 1) * 13 + number:02d}",
                WIDTH,
                HEIGHT,
                DEFS
                + paper(WIDTH, HEIGHT, 12)
                + middle(number, suit)
                + mark
                + f'<g transform="rotate(180 {WIDTH / 2} {HEIGHT / 2})">{mark}</g>',
            )


faces()
