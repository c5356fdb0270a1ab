"""Small pictures of the backgrounds that the hall offers. The lake looks as in pictures/bg/lake_*.jpg.svg."""
from drawing import save

for name in ("evening", "dawn", "night", "autumn"):
    light = "" if name == "evening" else f'filter="url(#{name})"'
    save(
        f"style_{name}",
        300,
        300,
        f"""<xi:include href="scene.svg"/>
<defs><clipPath id="frame"><rect x="6" y="6" width="288" height="288" rx="22"/></clipPath></defs>
<g {light}><g clip-path="url(#frame)"><use href="#scene" transform="translate(-160,-12) scale(.42)"/></g></g>
<rect x="7" y="7" width="286" height="286" rx="21" fill="none" stroke="url(#gold-rim)" stroke-width="4"/>""",
    )
