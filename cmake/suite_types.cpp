// Gives the precompiled header of `suite_types` a file to belong to.
