"""Helpers of the families.py scripts, which write the drawings that come in series.

A drawing here is a piece of SVG text. `save` wraps it with its size and the shared gradients and filters.
"""
import sys
from pathlib import Path

FOLDER = Path(sys.argv[1]) if len(sys.argv) > 1 else Path(".")

# The grounds of tiles and cards: light, deep.
GROUNDS = {
    "green": ("#37a08c", "#0d4a4a"),
    "red": ("#d9654a", "#6b1d1a"),
    "blue": ("#4a8fc4", "#17395f"),
    "violet": ("#9a76c9", "#3d2463"),
    "amber": ("#eaa94f", "#8a4414"),
    "teal": ("#4fb3b8", "#124a58"),
    "wine": ("#c25a72", "#541a33"),
    "moss": ("#8fae55", "#37521f"),
}


def save(name, width, height, body, stretch=False):
    """Writes one frame. A frame to be stretched keeps its corners within the outer thirds."""
    mark = ' data-stretch="thirds"' if stretch else ""
    (FOLDER / (name + ".svg")).write_text(
        (
            '<svg xmlns="http://www.w3.org/2000/svg" xmlns:xi="http://www.w3.org/2001/XInclude"'
            f' width="{width}" height="{height}"{mark}>\n<xi:include href="shared.svg"/>\n{body}\n</svg>\n'
        ),
        encoding="utf-8",
    )


def block(x, y, width, height, radius, fill, more=""):
    """A rectangle with round corners."""
    return f'<rect x="{x}" y="{y}" width="{width}" height="{height}" rx="{radius}" fill="{fill}" {more}/>'


def ring(x, y, width, height, radius, paint, thickness=1.5, more=""):
    """A line of the given thickness just inside the rectangle."""
    half = thickness / 2
    return (
        f'<rect x="{x + half}" y="{y + half}" width="{width - thickness}" height="{height - thickness}"'
        f' rx="{radius - half}" fill="none" stroke="{paint}" stroke-width="{thickness}" {more}/>'
    )


def words(text, x, y, size, fill, more="", family="Noto Sans CJK SC"):
    """Bold text around the middle x, standing on the line y."""
    return (
        f'<text x="{x}" y="{y}" font-family="{family}" font-weight="bold" font-size="{size}"'
        f' text-anchor="middle" fill="{fill}" {more}>{text}</text>'
    )


def title(text, x, y, size, fill="url(#gold-pale)", line="#4a1c0c", family="Noto Serif CJK SC", rim=0.085):
    """The lettering of game names: gold with a dark edge and a shadow. `rim` is the edge's width at a size of 1."""
    edge = f'stroke="{line}" stroke-width="{size * 2 * rim:.1f}" stroke-linejoin="round"'
    return f'<g filter="url(#soft)">{words(text, x, y, size, line, edge, family)}</g>' + words(
        text, x, y, size, fill, f'stroke="{fill}" stroke-width="{size * 0.015:.2f}"', family
    )


def reuse(drawing, x, y, scale):
    """The content of another drawing of this folder, with its upper left corner at (x, y)."""
    text = (Path(__file__).parent / (drawing + ".svg")).read_text(encoding="utf-8")
    body = text.split('<xi:include href="shared.svg"/>')[1].rsplit("</svg>", 1)[0]
    return f'<g transform="translate({x},{y}) scale({scale})">{body}</g>'


def ingot(x, y, scale):
    """A boat of gold, 124 wide, around its middle (x, y)."""
    return f"""<g transform="translate({x},{y}) scale({scale})"><g filter="url(#raised)"><path d="M-62,-18 Q-48,28 0,30 Q48,28 62,-18 Q34,2 0,2 Q-34,2 -62,-18 Z" fill="url(#gold)"/>
<ellipse cy="-8" rx="31" ry="22" fill="url(#gold)"/></g><ellipse cx="-9" cy="-17" rx="12" ry="6" fill="#fff" opacity=".6"/></g>"""
