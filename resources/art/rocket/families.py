"""The rocket: both jokers, the greatest moment of an evening. It falls from the sky for four frames, nose down, strikes
fire out of the table and rises from it again over its own trail, which the word stands before.

The table shows these frames at twice their size, and lifts them in the second half: what leaves a frame at its top then
leaves the screen.
"""
import fire
from drawing import save, title
from fire import fireball, smoke, sparks

HULL = """<defs><linearGradient id="hull"><stop stop-color="#fffaf0"/><stop offset=".55" stop-color="#f4dfb6"/><stop offset="1" stop-color="#b98545"/></linearGradient>
<linearGradient id="jet" x2="0" y2="1"><stop stop-color="#ff5a1c" stop-opacity="0"/><stop offset=".55" stop-color="#ff8a2a"/><stop offset="1" stop-color="#ffc24d"/></linearGradient>
<linearGradient id="jet-core" x2="0" y2="1"><stop stop-color="#ffc24d" stop-opacity="0"/><stop offset=".5" stop-color="#ffdc74"/><stop offset="1" stop-color="#fff6c4"/></linearGradient>"""
COLOURS = {"red": "#ff5a3c", "green": "#35d6b4", "rose": "#ff86c8"}
for name, colour in COLOURS.items():
    HULL += (
        f'<linearGradient id="{name}-spark"><stop stop-color="{colour}" stop-opacity="0"/><stop offset=".55"'
        f' stop-color="{colour}"/><stop offset="1" stop-color="#fff4cc"/></linearGradient>'
    )
HULL += "</defs>"


def jet(length, width, flicker=0.0):
    """Fire that streams upward from the tail of a rocket with its nose down: its foot is at (0, 0)."""
    drawn = ""
    for paint, part, wide in (("jet", 1, 1), ("jet-core", 0.66, 0.5)):
        reach, half = part * length, wide * width
        sway = flicker * half
        drawn += (
            f'<path d="M{-0.7 * half:.1f},0 Q{-1.25 * half:.1f},{-0.35 * reach:.1f} {sway - 0.3 * half:.1f},{-0.75 * reach:.1f} L{sway:.1f},{-reach:.1f}'
            f' L{sway + 0.3 * half:.1f},{-0.75 * reach:.1f} Q{1.25 * half:.1f},{-0.35 * reach:.1f} {0.7 * half:.1f},0 Z" fill="url(#{paint})"/>'
        )
    return drawn


def rocket(trail, width=22, flicker=0.0):
    """Nose down, around the middle of its body."""
    return f"""<g transform="translate(0,-48)">{jet(trail, width, flicker)}</g>
<g filter="url(#raised)"><path d="M-17,-44 L-37,-62 Q-40,-30 -19,-10 Z M17,-44 L37,-62 Q40,-30 19,-10 Z" fill="url(#red)"/>
<path d="M-17,-52 H17 Q27,-14 19,18 Q12,44 0,60 Q-12,44 -19,18 Q-27,-14 -17,-52 Z" fill="url(#hull)"/><path d="M-16.500,26 H16.500 Q10,46 0,60 Q-10,46 -16.500,26 Z" fill="url(#red)"/></g>
<circle cy="-8" r="11.500" fill="url(#gold-rim)"/><circle cy="-8" r="8" fill="#17535a"/><path d="M-4,-11 a5,5 0 0 1 5,-2" stroke="#bfe9e4" stroke-width="2" fill="none" stroke-linecap="round"/>
<path d="M-17,-42 H17" stroke="#cf4d36" stroke-width="5"/>"""


def fireworks(step):
    """They open one after another around the word, and rain down."""
    drawn = ""
    for x, y, start, colour in ((-62, -62, 2, "green"), (64, -50, 3, "rose"), (-60, 82, 3, "red"), (62, 86, 4, "green")):
        part = (step - start + 1) / 7
        if not 0 < part < 1:
            continue
        reach = 50 * (1 - (1 - part) ** 2.4)
        fade = min(1, 2.2 * (1 - part))
        burst = f'<circle r="{1.1 * reach:.1f}" fill="url(#glow)" opacity="{0.7 * (1 - part):.2f}"/>'
        burst += sparks(10, (0.1 + 0.6 * part) * reach, reach, 4.6 - 2.6 * part, f"url(#{colour}-spark)", seed=start, fall=12 * part * part)
        drawn += f'<g transform="translate({x},{y})" opacity="{fade:.2f}">{burst}</g>'
    return drawn


def burst(step):
    part = step / 9
    grown = 1 - (1 - part) ** 2.4
    sky = ""
    if step < 7:
        sky += f'<circle r="{(100, 114, 114, 114, 112, 108, 100)[step]}" fill="url(#glow)" opacity="{(1, 1, 1, 0.9, 0.75, 0.5, 0.25)[step]}"/>'
    if step > 0:
        sky += f'<g transform="translate(0,20)">{smoke(36 + 34 * grown, 28 + 6 * grown, (0.8, 0.9, 0.9, 0.8, 0.66, 0.5, 0.32, 0.16, 0.05)[step - 1])}</g>'
    if step < 7:
        ball = fireball((58, 82, 86, 84, 78, 68, 54)[step], (1, 1, 1, 0.9, 0.8, 0.65, 0.5)[step])
        sky += f'<g transform="translate(0,16)" opacity="{(1, 1, 1, 1, 0.95, 0.75, 0.4)[step]}">{ball}</g>'
    # Gold flies as far as the frame is wide.
    if step < 9:
        fade = min(1, (9 - step) / 3)
        sky += f'<g opacity="{fade:.2f}">{sparks(16, 30 + 46 * grown, 66 + 46 * grown, 6.6 - 3.6 * part, fall=14 * part)}</g>'
    sky += fireworks(step)
    if 1 <= step < 9:
        rise = (10, -14, -38, -54, -70, -120, -190, -210)[step - 1]
        trail = (60, 100, 135, 160, 180, 220, 250, 250)[step - 1]
        fade = (1, 1, 1, 1, 1, 1, 0.35, 0.1)[step - 1]
        flight = rocket(trail, 32, 0.25 * (-1) ** step)
        sky += f'<g transform="translate(0,{rise}) rotate(180) scale(.92)" opacity="{fade}">{flight}</g>'
    if step >= 1:
        size = (40, 74, 66, 63, 63, 63, 63, 62, 58)[step - 1]
        fade = (1, 1, 1, 1, 1, 1, 0.9, 0.55, 0.2)[step - 1]
        word = title("王炸", 0, 62 + size * 0.36, size, "url(#gold-pale)", "#8c1d0c", "Noto Sans CJK SC")
        sky += f'<g opacity="{fade}">{word}</g>'
    return sky


for frame in range(4):
    save(f"super{frame + 6:02d}", 230, 300, fire.DEFS + HULL + f'<g transform="translate(115,200)">{rocket(140, 25, 0.3 * (-1) ** frame)}</g>')
for step in range(10):
    save(f"super{step + 10:02d}", 230, 300, fire.DEFS + HULL + f'<g transform="translate(115,150)">{burst(step)}</g>')
