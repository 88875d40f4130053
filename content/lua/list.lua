-- A list that may change while it is walked: for value in list:Each() do ... end

List = Class("List")

function List:Init()
    self:Clear()
end

-- Gives the node, by which the value is removed again.
function List:Add(value)
    local last = self.root.previous
    local node = {value = value, previous = last, next = self.root}
    last.next, self.root.previous = node, node
    self.count = self.count + 1
    return node
end

function List:Remove(node)
    if node.isRemoved then return end
    node.isRemoved = true
    node.previous.next, node.next.previous = node.next, node.previous
    self.count = self.count - 1
end

function List:Clear()
    local root = self.root or {}
    local node = root.next
    while node and node ~= root do
        node.isRemoved, node.previous = true, root
        node = node.next
    end
    root.next, root.previous = root, root
    self.root, self.count = root, 0
end

function List:Each()
    local root = self.root
    local node = root
    return function()
        while node.isRemoved do node = node.previous end
        node = node.next
        if node ~= root then return node.value end
    end
end
