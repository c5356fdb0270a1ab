"""The tiles of the hall's games once more, for lobbies that have more room above each other than side by side."""
from games.families import game_tiles

game_tiles(range(21, 27), "_high", 310)
