"""The prize wheel: its face, the hand in its middle, and a sector for each angle that a number of prizes can make.

A sector ends at three o'clock and is drawn around the wheel's middle, which is the lower left corner of the small ones,
the middle of the lower edge of the half, and the middle of the whole. Every other sector is left out, so that the
wheel's own face shows there.
"""
import math

from drawing import reuse, save

RADIUS = 218
ANGLES = (30, 45, 60, 90, 120, 180, 360)


def at(clock, radius):
    """A point at so many degrees clockwise from twelve."""
    return radius * math.sin(math.radians(clock)), -radius * math.cos(math.radians(clock))


def sector(angle):
    if angle == 360:
        return f"M0,{-RADIUS} A{RADIUS},{RADIUS} 0 1 1 -0.01,{-RADIUS} Z"
    (x, y), (end, low) = at(90 - angle, RADIUS), at(90, RADIUS)
    return f"M0,0 L{x:.2f},{y:.2f} A{RADIUS},{RADIUS} 0 {int(angle > 180)} 1 {end:.2f},{low:.2f} Z"


for angle in ANGLES:
    width = RADIUS if angle <= 90 else 2 * RADIUS
    height = 2 * RADIUS if angle == 360 else RADIUS
    left = 0 if angle <= 90 else RADIUS
    middle = RADIUS
    save(
        f"block_turn_angle{angle}",
        width,
        height,
        f"""<defs><radialGradient id="face" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="{RADIUS}"><stop stop-color="#fff1cd"/><stop offset="1" stop-color="#f9d48a"/></radialGradient></defs>
<path d="{sector(angle)}" transform="translate({left},{middle})" fill="url(#face)"/>""",
    )

SIDE = 560
lamps = "".join(
    f'<circle cx="{SIDE / 2 + at(step * 15, 243)[0]:.1f}" cy="{SIDE / 2 + at(step * 15, 243)[1]:.1f}" r="7" fill="#fff3c8" fill-opacity="{1 if step % 2 else .55}"/>'
    for step in range(24)
)
save(
    "wheel_face",
    SIDE,
    SIDE,
    f"""<defs><radialGradient id="ivory-face" gradientUnits="userSpaceOnUse" cx="280" cy="280" r="{RADIUS}"><stop stop-color="#fffdf8"/><stop offset="1" stop-color="#fbf0df"/></radialGradient></defs>
<g filter="url(#soft)"><circle cx="280" cy="280" r="266" fill="url(#gold-rim)"/></g>
<circle cx="280" cy="280" r="258" fill="url(#red)"/><circle cx="280" cy="280" r="258" fill="none" stroke="#6d1f16" stroke-opacity=".5" stroke-width="3"/>
{lamps}
<circle cx="280" cy="280" r="{RADIUS + 8}" fill="url(#gold-rim)"/><circle cx="280" cy="280" r="{RADIUS}" fill="url(#ivory-face)"/>""",
)
save(
    "wheel_shine",
    120,
    120,
    """<defs><radialGradient id="glow"><stop stop-color="#fff8dc" stop-opacity=".95"/><stop offset="1" stop-color="#ffe9a8" stop-opacity="0"/></radialGradient></defs>
<circle cx="60" cy="60" r="58" fill="url(#glow)"/>""",
)
save(
    "wheel_pointer",
    150,
    190,
    """<g filter="url(#near-shadow)"><path d="M75,6 L101,66 H49 Z" fill="url(#red)" stroke="url(#red)" stroke-width="6" stroke-linejoin="round"/>
<circle cx="75" cy="115" r="64" fill="url(#gold)"/></g><circle cx="75" cy="115" r="53" fill="url(#red)"/>
<circle cx="75" cy="115" r="53" fill="none" stroke="#8d5312" stroke-opacity=".6" stroke-width="2"/>
<path d="M33,100 A45,45 0 0 1 117,100" fill="none" stroke="#fff" stroke-opacity=".35" stroke-width="5" stroke-linecap="round"/>
<text x="75" y="129" font-family="Noto Serif CJK SC" font-weight="bold" font-size="38" text-anchor="middle" fill="url(#gold-pale)">抽奖</text>""",
)
for number, icon in enumerate(("common/coin_big", "icons/icon_package", "icons/gift", "icons/voucher"), 1):
    save(f"block_turn_icon{number}", 64, 64, reuse(icon, 0, 0, 64 / 96))
