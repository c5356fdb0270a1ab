"""The players of a round as landlord and peasant, and the faces that they make.

The figures are `m_` and `f_` with the role. The faces lie over them: `dizhu_` and `nongming_`, women's with an `f` before,
then the mood and the number of the frame. The table knows how many frames each mood has. Who cheers is drawn whole, for
the raised arms grow out of the robe. So that the peasants of one round can be told apart there are two more, with `_2`
and `_3` after the role, in the same place and with the same moods.
"""
from drawing import save
from portrait import LAP, Mood, person, seated

NORMAL = [
    Mood("blink"),
    Mood("left", brows=0.5),
    Mood("right", "grin", brows=0.5),
    Mood("happy", "grin"),
]
SMILE = [
    (Mood("happy", "grin", 0.6), 0),
    (Mood("happy", "laugh", 1), 2),
    (Mood("happy", "grin", 0.8), 1),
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
COUNTS |= {(f"peasant_{other}", female): COUNTS["peasant", female] for other in (2, 3) for female in (False, True)}
WORDS = {"landlord": "dizhu", "peasant": "nongming", "peasant_2": "nongming_2", "peasant_3": "nongming_3"}

for (role, female), (normal, smile, cry) in COUNTS.items():
    save(f"{'f' if female else 'm'}_{WORDS[role]}", *seated(person(role, female, hem=LAP)))
    stem = ("f" if female else "") + WORDS[role]

    def frame(word, number, drawing):
        save(f"{stem}_{word}{number:02d}", *seated(drawing))

    for number, mood in enumerate(NORMAL[:normal], 1):
        frame("normal", number, person(role, female, mood=mood, only_head=True))
    for number, (mood, up) in enumerate(SMILE[:smile], 1):
        frame("smile", number, person(role, female, mood=mood, hem=LAP, arms_up=up))
    for number, mood in enumerate(CRY[:cry], 1):
        frame("cry", number, person(role, female, mood=mood, only_head=True))
