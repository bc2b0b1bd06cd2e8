namespace Velmora;

/// <summary>Builds the panel in which a player changes the options of one stock game. Games without one are played as they are.</summary>
public abstract class ModPanelBuilder;
