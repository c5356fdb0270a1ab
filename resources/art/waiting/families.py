"""What moves while a table is being prepared: a card that turns over, somebody who looks for players, and the dots around
them."""
from deck import DEFS, HEIGHT, WIDTH, paint, paper, pip, rank_text
from drawing import save
from portrait import Mood, person

save(
    "loading_point",
    26,
    26,
    """<defs><radialGradient id="dot"><stop stop-color="#fffbe6"/><stop offset=".45" stop-color="#ffd978"/><stop offset="1" stop-color="#ffc24a" stop-opacity="0"/></radialGradient></defs>
<circle cx="13" cy="13" r="13" fill="url(#dot)"/>""",
)


def turning_card():
    back = f"""<rect x="9" y="9" width="{WIDTH - 18}" height="{HEIGHT - 18}" rx="7" fill="url(#teal-deep)"/><rect x="14" y="14" width="{WIDTH - 28}" height="{HEIGHT - 28}" rx="5" fill="none" stroke="url(#gold-rim)" stroke-width="3"/>
<path d="M75.500,48 L110,98 75.500,148 41,98 Z" fill="none" stroke="url(#gold-rim)" stroke-width="5"/>"""

    def face(rank, suit):
        return rank_text(rank, 34, 40, 58, paint(suit)) + pip(suit, 88, 122, 78)

    sides = [(face("A", 4), 1), (face("A", 4), 0.5), (back, 0.5), (back, 1), (back, 0.5), (face("A", 3), 0.5)]
    for number, (side, width) in enumerate(sides, 1):
        save(
            f"loading{number}",
            110,
            130,
            DEFS
            + f'<g transform="translate(55,65) scale({0.6 * width},.6) translate({-WIDTH / 2},{-HEIGHT / 2})"><g filter="url(#soft)">{paper(WIDTH, HEIGHT, 14, 3)}</g>{side}</g>',
        )


def runner():
    """A farmhand at a run, in five steps of one stride."""
    head = person("peasant", False, mood=Mood("open", "grin", 0.6), only_head=True)
    # How far the front leg, the back leg, the front arm and the back arm swing; how high the body bounces.
    steps = [(58, -48, -46, 50, 0), (34, -70, -20, 26, 4), (4, -30, 8, -6, 7), (-34, 30, 36, -34, 4), (-52, 56, 52, -48, 0)]
    for number, (front, rear, arm, other, bounce) in enumerate(steps, 1):

        def limb(x, y, turn, length, colour, end, bend):
            return (
                f'<g transform="translate({x},{y}) rotate({-turn})"><path d="M0,0 V{length * 0.55} l{bend},{length * 0.45}" fill="none" stroke="{colour}"'
                f' stroke-width="9" stroke-linecap="round" stroke-linejoin="round"/><circle cx="{bend}" cy="{length}" r="5.500" fill="{end}"/></g>'
            )

        save(
            f"run{number}",
            76,
            112,
            f'<g transform="translate(0,{-bounce})">'
            + limb(35, 66, other, 20, "#3f6f5c", "#ffdfc0", 6)
            + limb(36, 84, rear, 24, "#4a3a2c", "#2a1a18", -7)
            + limb(40, 84, front, 24, "#5f4a38", "#2a1a18", -5)
            + '<path d="M26,60 Q38,54 50,60 L52,88 Q38,94 25,88 Z" fill="#6fa28b" stroke="#3f6f5c" stroke-width="1.5"/><path d="M25,80 H52" stroke="#f3e8cd" stroke-width="4"/>'
            + limb(41, 66, arm, 20, "#86b59f", "#ffdfc0", 6)
            + f'<g transform="translate(1,6) scale(.375)">{head}</g></g>',
        )


turning_card()
runner()
