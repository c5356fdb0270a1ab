"""What explosions are made of: flames, smoke and sparks, soft at their edges. A drawing that uses them begins with DEFS."""
import math
import random


def fading(name, *stops):
    """A round gradient out of (offset, colour, opacity)."""
    drawn = "".join(f'<stop offset="{at}" stop-color="{colour}" stop-opacity="{opacity}"/>' for at, colour, opacity in stops)
    return f'<radialGradient id="{name}">{drawn}</radialGradient>'


DEFS = (
    "<defs>"
    + fading("glow", (0, "#ffe9a0", 0.95), (0.3, "#ffc24d", 0.7), (0.65, "#ff8a2a", 0.25), (1, "#ff7a1c", 0))
    + fading("flame-edge", (0, "#c93a14", 1), (0.84, "#b82f12", 1), (1, "#8f2512", 0))
    + fading("flame", (0, "#ffa033", 1), (0.55, "#fb7f20", 1), (0.86, "#ea5c1a", 1), (1, "#df4a17", 0))
    + fading("flame-core", (0, "#fff0a6", 1), (0.45, "#ffd965", 1), (0.8, "#ffb53a", 0.95), (1, "#ff9a2c", 0))
    + fading("smoke-low", (0, "#6f5a4f", 0.75), (0.65, "#7b6658", 0.6), (1, "#8f7b6c", 0))
    + fading("smoke-high", (0, "#dccab3", 0.6), (0.6, "#cdb9a3", 0.4), (1, "#bfab97", 0))
    + '<linearGradient id="spark"><stop stop-color="#ff7a1c" stop-opacity="0"/><stop offset=".5" stop-color="#ffa636"/>'
    '<stop offset="1" stop-color="#fff0a0"/></linearGradient></defs>'
)


def around(count, radius, phase=0.0):
    """Places (x, y, degrees) on a circle."""
    for i in range(count):
        turn = phase + 2 * math.pi * i / count
        yield radius * math.cos(turn), radius * math.sin(turn), math.degrees(turn)


def billows(count, radius, size, paint, phase=0.0, seed=1):
    """Round heaps on a circle, each of a size of its own."""
    dice = random.Random(seed)
    heaps = "".join(
        f'<circle cx="{x:.1f}" cy="{y:.1f}" r="{size * dice.uniform(0.8, 1.2):.1f}"/>' for x, y, _ in around(count, radius, phase)
    )
    return f'<g fill="url(#{paint})">{heaps}</g>'


def fireball(radius, heat=1.0):
    """Flames around the middle, up to this radius. They go out from the inside, as the heat falls to 0."""
    ball = billows(11, 0.68 * radius, 0.32 * radius, "flame-edge", 0.2, 5)
    ball += f'<circle r="{0.78 * radius:.1f}" fill="url(#flame-edge)"/>'
    ball += billows(9, 0.54 * radius, 0.29 * radius * (0.4 + 0.6 * heat), "flame", 0.5, 7)
    ball += billows(6, 0.27 * radius, 0.33 * radius, "flame", 0.9, 4)
    ball += billows(7, 0.34 * radius, 0.26 * radius * heat, "flame-core", 0.1, 3)
    return ball + f'<circle r="{0.42 * radius * heat:.1f}" fill="url(#flame-core)"/>'


def smoke(radius, size, opacity, heaps=9, seed=3):
    """A ring of smoke, which is closed as long as its heaps are large: dark below, lit from above."""

    def ring(paint, part):
        return billows(heaps, radius, part * size, paint, 0.3, seed) + billows(heaps // 2, 0.5 * radius, part * size, paint, 0.3, seed)

    low, high = ring("smoke-low", 1), ring("smoke-high", 0.7)
    return f'<g opacity="{opacity:.2f}">{low}<g transform="translate(0,{-0.26 * size:.1f})">{high}</g></g>'


def sparks(count, near, far, width, paint="url(#spark)", phase=0.2, seed=1, fall=0.0):
    """Drops of fire that fly outward, each as far as it likes."""
    dice = random.Random(seed)
    drops = ""
    for _, _, turn in around(count, 1, phase):
        reach = dice.uniform(0.72, 1)
        turn += dice.uniform(-7, 7)
        a, b, w = near * reach, far * reach, width * dice.uniform(0.7, 1.1)
        drops += (
            f'<path d="M{a:.1f},0 L{b - w:.1f},{-w:.1f} A{w:.1f},{w:.1f} 0 0 1 {b - w:.1f},{w:.1f} Z"'
            f' transform="translate(0,{fall:.1f}) rotate({turn:.1f})"/>'
        )
    return f'<g fill="{paint}">{drops}</g>'
