"""The rocket: both jokers. It falls from the sky for four frames, nose down, and bursts into fireworks.

The table shows these frames at twice their size.
"""
import math

from drawing import save, title

COLOURS = ("#ff6a4a", "#ffd75e", "#5fe0c4", "#ff9ad0")


def rocket(frame):
    flame = 46 + 12 * (frame % 2)
    return f"""<defs><linearGradient id="hull"><stop stop-color="#fffaf0"/><stop offset=".55" stop-color="#f4dfb6"/><stop offset="1" stop-color="#b98545"/></linearGradient>
<linearGradient id="flame" x2="0" y2="1"><stop stop-color="#ff7a2a" stop-opacity="0"/><stop offset=".6" stop-color="#ff9a33"/><stop offset="1" stop-color="#fff3a8"/></linearGradient></defs>
<g transform="translate(115,{150})"><path d="M-15,-52 Q-20,{-60 - flame} 0,{-84 - flame} Q20,{-60 - flame} 15,-52 Z" fill="url(#flame)"/>
<path d="M-8,-52 Q-9,{-58 - flame / 2} 0,{-70 - flame / 2} Q9,{-58 - flame / 2} 8,-52 Z" fill="#fff8d0"/>
<g filter="url(#raised)"><path d="M-17,-44 L-37,-62 Q-40,-30 -19,-10 Z M17,-44 L37,-62 Q40,-30 19,-10 Z" fill="url(#red)"/>
<path d="M-17,-52 H17 Q27,-14 19,18 Q12,44 0,60 Q-12,44 -19,18 Q-27,-14 -17,-52 Z" fill="url(#hull)"/><path d="M-16.500,26 H16.500 Q10,46 0,60 Q-10,46 -16.500,26 Z" fill="url(#red)"/></g>
<circle cy="-8" r="11.500" fill="url(#gold-rim)"/><circle cy="-8" r="8" fill="#17535a"/><path d="M-4,-11 a5,5 0 0 1 5,-2" stroke="#bfe9e4" stroke-width="2" fill="none" stroke-linecap="round"/>
<path d="M-17,-42 H17" stroke="#cf4d36" stroke-width="5"/></g>"""


def firework(x, y, part, count, colour, reach):
    """Streaks that fly out and fade, each with a glowing head."""
    far = reach * (1 - (1 - part) ** 2.2)
    near = far * (0.35 + 0.55 * part)
    fade = 1 if part < 0.6 else max(0.0, (1 - part) / 0.4)
    streaks = ""
    for i in range(count):
        turn = 360 * i / count
        drop = 16 * part * part
        streaks += (
            f'<g transform="translate(0,{drop:.1f}) rotate({turn:.1f})"><path d="M{near:.1f},0 H{far:.1f}" stroke="{colour}" stroke-width="{3.4 - 2 * part:.1f}"'
            f' stroke-linecap="round"/><circle cx="{far:.1f}" r="{3.2 - 1.6 * part:.1f}" fill="#fff8e0"/></g>'
        )
    return f'<g transform="translate({x},{y})" opacity="{fade:.2f}">{streaks}</g>'


for frame in range(4):
    save(f"super{frame + 6:02d}", 230, 300, rocket(frame))
for step in range(10):
    part = step / 9
    sky = ""
    if step < 5:
        glow = (70, 100, 92, 74, 50)[step]
        sky += f"""<defs><radialGradient id="flash"><stop stop-color="#fff"/><stop offset=".35" stop-color="#fff0b0" stop-opacity=".9"/><stop offset="1" stop-color="#ffb04a" stop-opacity="0"/></radialGradient></defs>
<circle cx="115" cy="150" r="{glow}" fill="url(#flash)"/>"""
    sky += firework(115, 150, min(1, part + 0.12), 18, COLOURS[0], 106)
    sky += firework(115, 150, min(1, part + 0.05), 12, COLOURS[1], 72)
    for x, y, start, colour in ((48, 88, 2, COLOURS[2]), (184, 96, 3, COLOURS[3]), (70, 222, 4, COLOURS[1]), (170, 216, 3, COLOURS[2])):
        if step >= start:
            sky += firework(x, y, min(1, (step - start + 1) / 6), 10, colour, 44)
    if 1 <= step:
        size = (40, 70, 62, 58, 58, 58, 58, 56, 50)[step - 1]
        fade = 1 if step < 8 else 0.5 if step == 8 else 0.2
        sky += f'<g opacity="{fade}">' + title("王炸", 115, 150 + size * 0.36, size, "url(#gold-pale)", "#8c1d0c", "Noto Sans CJK SC") + "</g>"
    save(f"super{step + 10:02d}", 230, 300, sky)
