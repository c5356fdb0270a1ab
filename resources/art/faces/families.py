"""The players of a round as landlord and peasant, and the faces that they make.

The figures are `m_` and `f_` with the role. The faces lie over them: `dizhu_` and `nongming_`, women's with an `f` before,
then the mood and the number of the frame. The table knows how many frames each mood has. So that two peasants of one
round can be told apart there is a second one, with `_2` after the role, in the same place and with the same moods.
"""
from drawing import save
from portrait import LAP, Mood, person, seated

SLEEVES = {"landlord": ("#d9604a", "#7d1f1a"), "peasant": ("#86b59f", "#3f6f5c"), "peasant_2": ("#e0ae6c", "#96602b")}


# What lies beside the face: raised arms for joy, a sleeve at the eyes for grief. In the figure's own box.
def arms(role, up):
    robe, dark = SLEEVES[role]
    reach = 8 * up
    return "".join(
        f'<g transform="translate({x},0) scale({side},1)"><path d="M6,196 Q-14,176 -8,{150 - reach} L20,{146 - reach} Q26,170 34,186 Z"'
        f' fill="{robe}" stroke="{dark}" stroke-width="2"/><path d="M-8,{151 - reach} L20,{147 - reach} L19,{138 - reach} L-8,{142 - reach} Z"'
        f' fill="#ffe3a0" stroke="{dark}" stroke-width="1.500"/><circle cx="6" cy="{129 - reach}" r="12.500" fill="#ffdfc0" stroke="#eeb48d" stroke-width="2"/></g>'
        for x, side in ((22, 1), (178, -1))
    )


NORMAL = [
    Mood("blink"),
    Mood("left", brows=0.5),
    Mood("right", "grin", brows=0.5),
    Mood("happy", "grin"),
]
SMILE = [
    (Mood("happy", "grin", 0.6), 0),
    (Mood("happy", "laugh", 1), 1),
    (Mood("happy", "grin", 0.8), 2),
    (Mood("happy", "laugh", 1), 3),
    (Mood("happy", "laugh", 0.8), 1.5),
]
CRY = [
    Mood("sad", "sad", -0.8),
    Mood("sad", "wail", -1, 1),
    Mood("shut", "sob", -1, 2),
    Mood("shut", "wail", -1, 3),
    Mood("sad", "sob", -1, 2),
]

# Frames of each mood: the landlord's and the peasant's, men and women.
COUNTS = {
    ("landlord", False): (4, 5, 4),
    ("peasant", False): (3, 2, 4),
    ("landlord", True): (2, 2, 4),
    ("peasant", True): (3, 2, 5),
}
COUNTS |= {("peasant_2", female): COUNTS["peasant", female] for female in (False, True)}
WORDS = {"landlord": "dizhu", "peasant": "nongming", "peasant_2": "nongming_2"}

for (role, female), (normal, smile, cry) in COUNTS.items():
    save(f"{'f' if female else 'm'}_{WORDS[role]}", *seated(person(role, female, hem=LAP)))
    stem = ("f" if female else "") + WORDS[role]

    def frame(word, number, mood, more=""):
        save(f"{stem}_{word}{number:02d}", *seated(person(role, female, mood=mood, only_head=True) + more))

    for number, mood in enumerate(NORMAL[:normal], 1):
        frame("normal", number, mood)
    for number, (mood, up) in enumerate(SMILE[:smile], 1):
        frame("smile", number, mood, arms(role, up))
    for number, mood in enumerate(CRY[:cry], 1):
        frame("cry", number, mood)
