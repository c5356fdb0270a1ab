"""The buttons of posts and invitations, and the small marks below a post."""
from buttons import KEYS, key
from drawing import save, words

HEART = "M0,9 C-4,-3 -22,-3 -22,12 C-22,26 -6,34 0,42 C6,34 22,26 22,12 C22,-3 4,-3 0,9 Z"


def heart(x, y, scale, paint):
    return f'<path transform="translate({x},{y}) scale({scale})" d="{HEART}" {paint}/>'


LINE = 'fill="none" stroke="#b8392f" stroke-width="4.5" stroke-linejoin="round"'
FULL = 'fill="url(#red)" stroke="#8c281e" stroke-width="2"'

# Likes a post, and shows that it is liked.
for number, text, paint in ((1, "赞", LINE), (2, "已赞", FULL)):
    save(f"btn_zan{number}", 180, 90, key(180, 90, 24, KEYS["quiet"], 6) + heart(52, 25, 0.85, paint) + words(text, 112, 53, 30, "#4a2f1e"))

save("like", 32, 32, heart(16, 4, 0.6, FULL))
save(
    "comments",
    32,
    32,
    """<path d="M5,6 H27 Q30,6 30,9 V21 Q30,24 27,24 H15 L8,30 V24 H5 Q2,24 2,21 V9 Q2,6 5,6 Z" fill="url(#teal)" stroke="#0c3d3d" stroke-width="1.5"/>
<path d="M9,12 H23 M9,18 H18" stroke="#fffaf0" stroke-width="2.4" stroke-linecap="round"/>""",
)

for name, text in (("btn_invite_phone", "邀请"), ("btn_send_phone", "发送")):
    save(name, 156, 90, key(156, 90, 24, KEYS["primary"], 6) + words(text, 78, 53, 30, "#4a2f1e"))

# Where a new picture goes.
save(
    "add_picture",
    155,
    152,
    """<rect x="4" y="4" width="147" height="144" rx="16" fill="#fbf4e4" stroke="#b79e77" stroke-width="3" stroke-dasharray="12 9"/>
<path d="M77.500,48 V104 M49.500,76 H105.500" stroke="#8a6d4f" stroke-width="9" stroke-linecap="round"/>""",
)
