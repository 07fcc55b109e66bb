// Gives the precompiled header of `test_types` a file to belong to.
