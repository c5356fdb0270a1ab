"""The deck: blank cards with the marks that the tables put on them, and the jokers.

A table builds a card of its hand from `card_bk`, a suit mark and a rank: only the left edge of most cards is seen, so
both stand there, large, and near that edge: in a full hand the next card begins 48 after it, and nowhere later than 70.
What fills the free corner, `card_large_<suit>` or a figure, begins where no fan shows a sliver of it.
"""
from deck import BLACK, COURT, DEFS, HEIGHT, RANKS, RED, SUITS, WIDTH, WILD, paper, pip, rank_text
from drawing import block, save, words
from portrait import person

CORNER = 62


def blank_cards():
    save("card_bk", WIDTH, HEIGHT, DEFS + paper(WIDTH, HEIGHT, 12))
    # The poker tables draw it half as large. What is left of its edge then still parts one card from the next.
    save("card_bk_table", WIDTH, HEIGHT, DEFS + paper(WIDTH, HEIGHT, 12, 3))
    save("card_bk_s", 62, 81, DEFS + paper(62, 81, 6, 1))
    save(
        "card_mask",
        WIDTH,
        HEIGHT,
        f'<rect width="{WIDTH}" height="{HEIGHT}" rx="12" fill="#06232b" fill-opacity=".42"/>',
    )


    # Around a card that is raised.
    save(
        "card_rim",
        WIDTH,
        HEIGHT,
        f'<g fill="none"><rect x="2" y="2" width="{WIDTH - 4}" height="{HEIGHT - 4}" rx="10.5" stroke="#b9741c" stroke-width="4"/>'
        f'<rect x="2" y="2" width="{WIDTH - 4}" height="{HEIGHT - 4}" rx="10.5" stroke="#ffcf5c" stroke-width="2.4"/></g>',
    )


def wild_ground():
    """Under what is printed on a wildcard, so that it stands out where only its edge is seen."""
    gold = (
        '<defs><linearGradient id="wild" x2=".25" y2="1"><stop stop-color="#fff3c4"/><stop offset="1" stop-color="#f7cf74"/>'
        "</linearGradient></defs>"
    )
    save("card_wild", WIDTH, HEIGHT, gold + block(2, 2, WIDTH - 4, HEIGHT - 4, 10, "url(#wild)"))


# A seal around its middle, 33 wide. Its character has many strokes, so it fills the seal, which has no rim.
WILD_MARK = block(-16.5, -16.5, 33, 33, 6.5, "#a5300f") + words("癞", 0, 11.2, 30, "#fffaf0")


def corners():
    for suit in SUITS:
        save(f"card_large_{suit}", CORNER, CORNER, DEFS + pip(suit, CORNER / 2, CORNER / 2, 50))
    save("card_large_wild", CORNER, CORNER, DEFS + f'<g transform="translate(31,31) scale(1.64)">{WILD_MARK}</g>')
    for rank, who in COURT.items():
        save(f"card_figure_{rank}", *portrait(person(*who)))


def portrait(figure):
    """A figure in a fine frame. The tables set the middle of the drawing where that of a large suit is, so it has room
    below and at the right. The frame itself fills the card from beside the suit to near its edges, but a card shows its
    lowest 20 where the next one is raised."""
    x, y, width, height = 1, 2, 79, 123
    return (
        108,
        182,
        f"""<defs><linearGradient id="ground" x2="0" y2="1"><stop stop-color="#fdf3dc"/><stop offset="1" stop-color="#ecd09a"/></linearGradient>
<clipPath id="frame"><rect x="{x}" y="{y}" width="{width}" height="{height}" rx="8"/></clipPath></defs>
<g clip-path="url(#frame)"><rect x="{x}" y="{y}" width="{width}" height="{height}" fill="url(#ground)"/>
<g transform="translate({x + width / 2 - 49},{y + height - 112}) scale(.49)">{figure}</g></g>
<rect x="{x}" y="{y}" width="{width}" height="{height}" rx="8" fill="none" stroke="#b98a3e" stroke-width="1.8"/>""",
    )


def marks():
    """The tables set their frames in a column, and the marks stand a little left of its middle."""
    for suit in SUITS:
        save(f"card_pic_{suit}", 44, 36, DEFS + pip(suit, 18.5, 18.5, 30))
    save("laizi", 44, 38, DEFS + f'<g transform="translate(18.5,19.5)">{WILD_MARK}</g>')
    for number, text in enumerate(RANKS, 1):
        for name, fill in (("red", RED), ("black", BLACK), ("laizi", WILD)):
            save(f"card_{name}_{number:02d}", 42, 48, DEFS + rank_text(text, 17.5, 21.5, 46, fill))


def back():
    lattice = "".join(f'<path d="M{x},0 l-196,196 M{x - 196},0 l196,196"/>' for x in range(0, 360, 18))
    save(
        "card_back",
        WIDTH,
        HEIGHT,
        DEFS
        + paper(WIDTH, HEIGHT, 12)
        + f"""
<clipPath id="inner"><rect x="9" y="9" width="133" height="178" rx="7"/></clipPath>
<rect x="9" y="9" width="133" height="178" rx="7" fill="url(#teal-deep)"/>
<g clip-path="url(#inner)" stroke="#e0ac54" stroke-opacity=".38" stroke-width="1.300">{lattice}</g>
<rect x="13" y="13" width="125" height="170" rx="5" fill="none" stroke="url(#gold-rim)" stroke-width="1.6"/>
<g transform="translate(75.500,98)"><circle r="33" fill="#0e4645" stroke="url(#gold-rim)" stroke-width="2.5"/>
<circle r="28" fill="none" stroke="#e0ac54" stroke-opacity=".6"/>
{words("福", 0, 14, 38, "url(#gold)", family="Noto Serif CJK SC")}</g>""",
    )
    # The other players' cards, seen across the table from the side. No tip of the diamond looks out from under the next one.
    save(
        "othercard",
        84,
        34,
        """<g filter="url(#soft)"><path d="M13,2 H80 Q84,2 82.500,5.500 L73,28 Q71.500,31 68,31 H3.500 Q0,31 1.500,27.500 L9,5 Q10,2 13,2 Z" fill="#fbf4e4" stroke="#7d6a4c"/></g>
<path d="M15,5 H78.500 L69.500,27.500 H5.500 Z" fill="url(#teal-deep)" stroke="#e0ac54" stroke-width="1"/>
<path d="M46,11 L52,16 L45.500,21.500 L40.500,16 Z" fill="url(#gold)" opacity=".85"/>""",
    )


# The rank of a joker, as tall as the others: around its middle, on its line. The font's own has thin bars.
KING = (
    "M-16.5,-37.5 V-42 H9 L12,-43.5 L17,-38.5 V-37.5 H3.5 V-23.5 H7 L10,-25.5 L15,-20.5 V-19.5 H3.5 V-4.5 H11 L14,-6.5"
    " L19.5,-1 V0 H-19.5 V-4.5 H-4 V-19.5 H-14.5 V-23.5 H-4 V-37.5 Z"
)


def jester_mark(ink, bells, skin):
    """The jester as a suit, around its middle and as wide: a cap that is seen from afar, and what a face needs."""
    return f"""<g transform="scale(.93)"><path d="M-8,2 H8 Q9,15 0,15.5 Q-9,15 -8,2 Z" fill="{skin}" stroke="{ink}" stroke-width="1.8"/>
<path d="M-9.5,5 Q-10,-3 -14,0 Q-16,-12 -8,-11.5 Q-5,-11 -3.5,-8 Q-3,-12 0,-14 Q3,-12 3.5,-8 Q5,-11 8,-11.5 Q16,-12 14,0 Q10,-3 9.5,5 Q0,1 -9.5,5 Z" fill="{ink}"/>
<g fill="{bells}"><circle cx="-14" cy="1" r="3"/><circle cx="14" cy="1" r="3"/><circle cy="-14" r="3"/></g>
<g fill="{ink}"><circle cx="-3.400" cy="7" r="1.500"/><circle cx="3.400" cy="7" r="1.500"/></g>
<path d="M-3.600,10.500 Q0,14 3.600,10.500" fill="none" stroke="{ink}" stroke-width="1.700" stroke-linecap="round"/></g>"""


def jokers():
    """The big one is red and in colours, the small one black and grey. Their frames are as large as a card, with a rank
    and a mark where the other cards of a hand have theirs."""
    for code, ink, bells, skin in (
        (54, RED, "#f0a32c", "#ffe6cc"),
        (53, BLACK, "#8493a3", "#fffefa"),
    ):
        save(f"card_large_{code}", CORNER, CORNER, DEFS + f'<g transform="translate(31,31) scale(1.75)">{jester_mark(ink, bells, skin)}</g>')
        for name, fill, mark in (("card", ink, jester_mark(ink, bells, skin)), ("card_laizi", WILD, WILD_MARK)):
            rank = f'<path d="{KING}" fill="{fill}" transform="translate(25.4,63.2)"/>'
            save(f"{name}_{code}", WIDTH, HEIGHT, DEFS + rank + f'<g transform="translate(25.8,89.6) scale(1.2)">{mark}</g>')


blank_cards()
wild_ground()
corners()
marks()
back()
jokers()
