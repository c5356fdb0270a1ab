"""Small pictures of the backgrounds that the hall offers, and the rim of the one that is looked at. The lake looks as in
pictures/bg/lake_*.jpg.svg, drawn together so that the moon and the whole pavilion are in sight."""
from drawing import ring, save

for name in ("evening", "dawn", "night", "autumn"):
    light = "" if name == "evening" else f'filter="url(#{name})"'
    save(
        f"style_{name}",
        300,
        300,
        f"""<xi:include href="scene.svg"/>
<defs><clipPath id="frame"><rect x="6" y="6" width="288" height="288" rx="22"/></clipPath></defs>
<g {light}><g clip-path="url(#frame)"><g transform="translate(-160,-12) scale(.42)"><use href="#sky-and-stars"/><use href="#moon" transform="translate(590,215)"/>
<use href="#lake-and-hills"/><use href="#moon-path" x="590"/><use href="#island" transform="translate(835,556) scale(.68)"/></g></g></g>
{ring(6, 6, 288, 288, 22, "#0a2a30", 2, 'opacity=".7"')}""",
    )

# Lies over a picture with the same middle.
save(
    "style_chosen",
    312,
    312,
    f"""<g filter="url(#near-shadow)">{ring(8, 8, 296, 296, 27, "url(#gold)", 8)}</g>{ring(7.5, 7.5, 297, 297, 27.5, "#7a4a14", 1, 'opacity=".7"')}""",
)
