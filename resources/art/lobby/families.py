"""The buttons of the login screen, and those who greet the player there."""
from deck import DEFS, card
from drawing import block, reuse, ring, save, words
from portrait import figure

LOGINS = {
    "game": ("进入游戏", "primary", "icons/room"),
    "guest": ("游客登录", "primary", "icons/guest"),
    "mobile": ("手机登录", "secondary", "icons/phone"),
    "account": ("账号登录", "quiet", "lobby/login_key"),
    "scan": ("扫码登录", "quiet", "icons/qr"),
}


def login_buttons():
    paints = {
        "primary": ("gold", "gold-deep", "#5b3009"),
        "secondary": ("teal", "teal-deep", "#fffaf0"),
        "quiet": ("sand", "sand-deep", "#4a2f1e"),
    }
    for kind, (text, look, picture) in LOGINS.items():
        face, body, ink = paints[look]
        save(
            f"btn_login_{kind}",
            296,
            108,
            f"""
<g filter="url(#near-shadow)">{block(6, 8, 284, 88, 30, f"url(#{body})")}</g>{block(6, 3, 284, 87, 30, f"url(#{face})")}{ring(7, 4, 282, 85, 29, "url(#edge-light)", 2)}
{reuse(picture, 26, 16, .62)}{words(text, 186, 59, 35, ink)}""",
        )


def heroes():
    """The three of the landlord game, for the first screens."""
    hand = "".join(
        card(rank, suit, 250 + 34 * step, 262 - 7 * (2 - abs(step - 2)), -20 + 10 * step, 0.5)
        for step, (rank, suit) in enumerate((("A", 4), ("2", 3), ("K", 1), ("A", 3), ("2", 4)))
    )
    save(
        "heroes",
        640,
        330,
        DEFS
        + figure(2, False, 20, 66, 1.15, "a")
        + figure(5, True, 390, 66, 1.15, "b")
        + figure(7, False, 192, 8, 1.4, "c")
        + hand,
    )


heroes()
login_buttons()
